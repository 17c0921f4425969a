/**
 * The list of conversations, and the open conversation. The list includes people without a conversation, so that the
 * user can write to them. Trainers see clients and team members in separate sections.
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
import { stableOrder } from './stableOrder'

/** A person with whom the user can chat. `conversation` is undefined if there are no messages yet. */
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

const partnerOfConversation = (conversation: Conversation): Partner => {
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
const addPeopleWithoutChat = (conversations: readonly Conversation[], people: readonly Partner[]) => {
  const partners = conversations.map(partnerOfConversation)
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
  /**
   * Whether the user can chat with all clients. Only owners of a team can, unless they have limited their chats to the
   * clients assigned to them.
   */
  const chatsWithAll = computed(
    () => isRole('professional') && professional.value?.preferences?.chat?.withAll !== 'no',
  )
  const onlyAssigned = ref(true)
  const search = ref('')
  const limit = ref(PAGE)
  watch([onlyAssigned, search], () => (limit.value = PAGE))

  const clientChats = subscribe('allConversationsClients', () =>
    isClient
      ? []
      : [
          chatsWithAll.value && !onlyAssigned.value ? 'all' : 'assigned',
          { limit: limit.value, search: search.value },
        ],
  )
  const teamChats = subscribe('allConversationsTeam', () => (isClient ? undefined : []))
  const trainerSubscription = subscribe('singleCollaboratorForClient', () => (isClient ? [] : undefined))
  /**
   * Loads the open conversation separately, because the list of conversations depends on the search, and is loaded in
   * parts.
   */
  const openChat = subscribe('conversationWith', () =>
    isClient || !selectedChat.value ? undefined : [selectedChat.value],
  )

  const ownTrainers = computed(() => {
    const { value: own } = client
    if (!isClient || !own) return []
    const members = [...(business.value ? [business.value] : []), ...trainerSubscription.find(Professionals)]
    return members.filter(({ _id }) => mayWriteTo(own, business.value, _id))
  })
  const clients = computed(() =>
    isClient
      ? addPeopleWithoutChat(clientChats.find(Conversations), ownTrainers.value.map(memberAsPartner))
      : [
          ...clientChats.find(Conversations).map(partnerOfConversation),
          ...clientChats.find(Clients).map(clientAsPartner),
        ],
  )
  const team = computed(() =>
    isClient
      ? []
      : addPeopleWithoutChat(teamChats.find(Conversations), colleagues.value.map(memberAsPartner)),
  )

  const partner = useOpenedDocument(
    () => selectedChat.value,
    id => {
      const others = [
        ...openChat.find(Conversations).map(partnerOfConversation),
        ...openChat.find(Clients).map(clientAsPartner),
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

  const sortTeam = stableOrder()
  /** Sorts the clients. A new search or filter resets the positions that `stableOrder` keeps. */
  const sortClients = computed(() => (void [onlyAssigned.value, search.value], stableOrder()))
  const shownPartners = computed(() => {
    if (section.value === 'team') return sortTeam(team.value)
    const isOpenClient = partner.value && !team.value.includes(partner.value)
    return sortClients.value(clients.value, isOpenClient ? partner.value : undefined)
  })

  const unreadOfUnassigned = computed(() => clientChats.count('unreadBeyond'))
  const unread = computed(() => ({
    clients: isClient
      ? clients.value.filter(({ isUnread }) => isUnread).length
      : clientChats.count('unread') + unreadOfUnassigned.value,
    team: team.value.filter(({ isUnread }) => isUnread).length,
  }))

  return {
    section,
    onlyAssigned,
    search,
    shownPartners,
    hasMore: computed(
      () => section.value === 'clients' && clients.value.length < clientChats.count('partners'),
    ),
    showMore: () => (limit.value += PAGE),
    partner,
    chatsWithAll,
    /** Whether there are unread messages from clients who are hidden, because they are not assigned to the user. */
    hasUnreadUnassigned: computed(() => onlyAssigned.value && unreadOfUnassigned.value > 0),
    hasUnreadElsewhere: computed(
      () => unread.value.clients + unread.value.team > Number(!!partner.value?.isUnread),
    ),
    unread,
    isReady: computed(() => clientChats.ready && (isClient ? trainerSubscription.ready : teamChats.ready)),
    error: computed(() => clientChats.error ?? teamChats.error),
  }
}
export type Chats = ReturnType<typeof useConversations>
