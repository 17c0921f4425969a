/**
 * The list of conversations, and the open conversation. The list includes people without a conversation, so that the
 * user can start one. Trainers see clients and team members in separate sections.
 */
import { computed, ref, watch } from 'vue'
import { mayWriteTo } from '@/both/chatLimits'
import { partnerSide, sideOf } from '@/both/chatSides'
import type { Conversation } from '@/both/contract/chat'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import { Clients, Conversations, Professionals } from '@/collections'
import { subscribe } from '@/core/connection'
import { business, client, isRole, professional, teamCollaborators } from '@/core/whoAmI'
import { selectedChat } from '@/frame/selectedChat'
import { useOpenedDocument } from '@/kit/forms'
import { stableOrder } from './places'

/** A person to chat with, with the conversation if there is one. */
export interface Partner {
  id: string
  name: string
  imageId?: string
  archived?: boolean
  isUnread: boolean
  conversation?: Conversation
}
export type Section = 'clients' | 'team'

/** The id that stands for the user in conversations: the id of the user's client or professional document. */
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

/** Adds the people without a conversation to the conversations, and sorts all by name. */
const withOthers = (conversations: readonly Conversation[], people: readonly Partner[]) => {
  const partners = conversations.map(partnerIn)
  const known = new Set(partners.map(({ id }) => id))
  return [...partners, ...people.filter(({ id }) => !known.has(id))].sort((one, other) =>
    one.name.localeCompare(other.name),
  )
}

const colleagues = computed(() => {
  if (isRole('professional')) return teamCollaborators.value ?? []
  return business.value ? [business.value] : []
})

const PAGE = 24

export const useConversations = () => {
  const isClient = isRole('client')
  /** Whether an owner can chat with all clients. Owners can limit their chats to the clients assigned to them. */
  const chatsWithAll = computed(
    () => isRole('professional') && professional.value?.preferences?.chat?.withAll !== 'no',
  )
  const onlyAssigned = ref(true)
  const search = ref('')
  const most = ref(PAGE)
  watch([onlyAssigned, search], () => (most.value = PAGE))

  const ofClients = subscribe('allConversationsClients', () =>
    isClient
      ? []
      : [
          chatsWithAll.value && !onlyAssigned.value ? 'all' : 'assigned',
          { limit: most.value, search: search.value },
        ],
  )
  const ofTeam = subscribe('allConversationsTeam', () => (isClient ? undefined : []))
  const carers = subscribe('singleCollaboratorForClient', () => (isClient ? [] : undefined))
  /**
   * The open conversation. It has its own subscription, because the list may not contain it: the list depends on the
   * search, and is loaded in parts.
   */
  const chosen = subscribe('conversationWith', () =>
    isClient || !selectedChat.value ? undefined : [selectedChat.value],
  )

  const ownCarers = computed(() => {
    const { value: own } = client
    if (!isClient || !own) return []
    const members = [...(business.value ? [business.value] : []), ...carers.find(Professionals)]
    return members.filter(({ _id }) => mayWriteTo(own, business.value, _id))
  })
  const clients = computed(() =>
    isClient
      ? withOthers(ofClients.find(Conversations), ownCarers.value.map(memberAsPartner))
      : [...ofClients.find(Conversations).map(partnerIn), ...ofClients.find(Clients).map(clientAsPartner)],
  )
  const team = computed(() =>
    isClient ? [] : withOthers(ofTeam.find(Conversations), colleagues.value.map(memberAsPartner)),
  )

  const partner = useOpenedDocument(
    () => selectedChat.value,
    id => {
      const others = [
        ...chosen.find(Conversations).map(partnerIn),
        ...chosen.find(Clients).map(clientAsPartner),
      ]
      return [...clients.value, ...team.value, ...others].find(partner => partner.id === id)
    },
  )

  const chosenSection = ref<Section>()
  const section = computed({
    get: () =>
      chosenSection.value ?? (team.value.some(({ id }) => id === selectedChat.value) ? 'team' : 'clients'),
    set: wanted => (chosenSection.value = wanted),
  })

  const placesOfTeam = stableOrder()
  /** Each search or filter creates a new list with its own order. */
  const placesOfClients = computed(() => (void [onlyAssigned.value, search.value], stableOrder()))
  const shown = computed(() => {
    if (section.value === 'team') return placesOfTeam(team.value)
    const isOpenClient = partner.value && !team.value.includes(partner.value)
    return placesOfClients.value(clients.value, isOpenClient ? partner.value : undefined)
  })

  const unreadBeyond = computed(() => ofClients.count('unreadBeyond'))
  const unread = computed(() => ({
    clients: isClient
      ? clients.value.filter(({ isUnread }) => isUnread).length
      : ofClients.count('unread') + unreadBeyond.value,
    team: team.value.filter(({ isUnread }) => isUnread).length,
  }))

  return {
    section,
    onlyAssigned,
    search,
    shown,
    hasMore: computed(
      () => section.value === 'clients' && clients.value.length < ofClients.count('partners'),
    ),
    showMore: () => (most.value += PAGE),
    partner,
    chatsWithAll,
    /** Whether clients who are not assigned to the user, and therefore not in the list, have sent unread messages. */
    hasNewsBeyond: computed(() => onlyAssigned.value && unreadBeyond.value > 0),
    hasNewsElsewhere: computed(
      () => unread.value.clients + unread.value.team > Number(!!partner.value?.isUnread),
    ),
    unread,
    isReady: computed(() => ofClients.ready && (isClient ? carers.ready : ofTeam.ready)),
    error: computed(() => ofClients.error ?? ofTeam.error),
  }
}
export type Chats = ReturnType<typeof useConversations>
