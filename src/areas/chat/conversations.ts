import { computed, ref } from 'vue'
import { mayWriteTo } from '@/both/chatLimits'
import { partnerSide, sideOf } from '@/both/chatSides'
import type { Conversation } from '@/both/contract/chat'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import { holdsText } from '@/both/plainText'
import { Clients, Conversations, Professionals } from '@/collections'
import { subscribe } from '@/core/connection'
import { business, client, isRole, professional, teamCollaborators } from '@/core/whoAmI'
import { selectedChat } from '@/frame/selectedChat'

/** Somebody to talk to, with the conversation once there is one. */
export interface Partner {
  id: string
  name: string
  imageId?: string
  archived?: boolean
  isUnread: boolean
  conversation?: Conversation
}
export type Section = 'clients' | 'team'

/** By which others know me in chats: the id of my own document. */
export const ownChatId = computed(() => (isRole('client') ? client.value : professional.value)?._id)

const partnerIn = (conversation: Conversation): Partner => {
  const side = sideOf(conversation, ownChatId.value)!
  const other = partnerSide(side)
  const { clientArchived, collaboratorArchived } = conversation
  return {
    id: conversation[`${other}Id`]!,
    name: conversation[`${other}Name`] ?? '',
    imageId: conversation[`${other}Image`],
    archived: { client: clientArchived, collaborator: collaboratorArchived }[other as 'client'],
    isUnread: conversation[`${side}Read`] === false,
    conversation,
  }
}

const memberAsPartner = (member: Professional): Partner => ({
  id: member._id,
  name: fullName(member),
  imageId: member.personalData?.images?.profileId,
  archived: member.subscriptionData?.archived,
  isUnread: false,
})
const clientAsPartner = (found: Client): Partner => ({
  id: found._id,
  name: fullName(found),
  imageId: found.imgId,
  archived: found.subscriptionData.archived,
  isUnread: false,
})

const timeOf = ({ conversation }: Partner) => conversation?.lastMessageDate?.getTime() ?? 0
const unreadFirst = (one: Partner, other: Partner) =>
  Number(other.isUnread) - Number(one.isUnread) ||
  timeOf(other) - timeOf(one) ||
  one.name.localeCompare(other.name)

/** The conversations, and whomever nobody has written to yet, so that somebody can. */
const withOthers = (conversations: readonly Conversation[], people: readonly Partner[]) => {
  const partners = conversations.map(partnerIn)
  const known = new Set(partners.map(({ id }) => id))
  return [...partners, ...people.filter(({ id }) => !known.has(id))].sort(unreadFirst)
}

const colleagues = computed(() => {
  if (isRole('professional')) return teamCollaborators.value ?? []
  return business.value ? [business.value] : []
})

export const useConversations = () => {
  const isClient = isRole('client')
  /** Owners may confine themselves to the clients whom they look after. */
  const chatsWithAll = computed(
    () => isRole('professional') && professional.value?.preferences?.chat?.withAll !== 'no',
  )
  const ofClients = subscribe('allConversationsClients', () => [chatsWithAll.value ? 'all' : 'assigned'])
  const ofTeam = subscribe('allConversationsTeam', () => (isClient ? undefined : []))
  const everyClient = subscribe('allClientsStatic', () => (isClient ? undefined : []))
  const carers = subscribe('singleCollaboratorForClient', () => (isClient ? [] : undefined))

  const ownCarers = computed(() => {
    const { value: own } = client
    if (!isClient || !own) return []
    const members = [...(business.value ? [business.value] : []), ...carers.find(Professionals)]
    return members.filter(({ _id }) => mayWriteTo(own, business.value, _id))
  })
  const looksAfter = ({ subscriptionData }: Client) =>
    !!subscriptionData.collaboratorId?.includes(ownChatId.value!)
  const ownClients = computed(() =>
    everyClient
      .find(Clients)
      .filter(found => !found.subscriptionData.archived && (chatsWithAll.value || looksAfter(found))),
  )
  const clients = computed(() => {
    const others = isClient ? ownCarers.value.map(memberAsPartner) : ownClients.value.map(clientAsPartner)
    return withOthers(ofClients.find(Conversations), others)
  })
  const team = computed(() =>
    isClient ? [] : withOthers(ofTeam.find(Conversations), colleagues.value.map(memberAsPartner)),
  )

  const partner = computed(() => {
    const { value: id } = selectedChat
    if (!id) return undefined
    const known = [...clients.value, ...team.value].find(partner => partner.id === id)
    const unknown = known || isClient ? undefined : Clients.findOne(id)
    return known ?? (unknown && clientAsPartner(unknown))
  })

  const chosenSection = ref<Section>()
  const section = computed({
    get: () =>
      chosenSection.value ?? (team.value.some(({ id }) => id === selectedChat.value) ? 'team' : 'clients'),
    set: wanted => (chosenSection.value = wanted),
  })
  const onlyAssigned = ref(true)
  const search = ref('')

  const isAssigned = ({ id }: Partner) => {
    const found = Clients.findOne(id)
    return !!found && looksAfter(found)
  }
  const shown = computed(() => {
    if (section.value === 'team') return team.value
    const isWanted = chatsWithAll.value && onlyAssigned.value ? isAssigned : () => true
    return clients.value.filter(partner => isWanted(partner) && holdsText(partner.name, search.value))
  })
  /** News of clients who are not in the list must not stay hidden. */
  const hasNewsBeyond = computed(
    () =>
      chatsWithAll.value &&
      onlyAssigned.value &&
      clients.value.some(partner => partner.isUnread && !isAssigned(partner)),
  )

  const hasNewsElsewhere = computed(() =>
    [...clients.value, ...team.value].some(({ id, isUnread }) => isUnread && id !== partner.value?.id),
  )

  return {
    section,
    onlyAssigned,
    search,
    shown,
    partner,
    chatsWithAll,
    hasNewsBeyond,
    hasNewsElsewhere,
    unread: computed(() => ({
      clients: clients.value.some(({ isUnread }) => isUnread),
      team: team.value.some(({ isUnread }) => isUnread),
    })),
    isReady: computed(() => ofClients.ready && (isClient ? carers.ready : ofTeam.ready)),
    error: computed(() => ofClients.error ?? ofTeam.error),
  }
}
export type Chats = ReturnType<typeof useConversations>
