import type { Conversation } from '@/both/contract/chat'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import type { Caller } from '../../rights/caller'
import { OF_CLIENTS } from '../../rights/readable'
import { inTeam, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { bySearch, sortClients } from '../sharing'

const NAME = { 'personalData.name': 1, 'personalData.surname': 1 } as const
const CLIENT_FIELDS = {
  fields: { ...NAME, imgId: 1, 'subscriptionData.archived': 1, 'subscriptionData.collaboratorId': 1 },
} as const
const MEMBER_FIELDS = {
  fields: { ...NAME, 'personalData.images.profileId': 1, 'subscriptionData.archived': 1 },
} as const

const clientSide = (client: Client) => ({
  clientName: fullName(client),
  clientImage: client.imgId,
  clientArchived: client.subscriptionData.archived,
})
const memberSide = <S extends 'professional' | 'manager' | 'collaborator'>(
  side: S,
  member?: Professional,
) => ({
  [`${side}Name`]: member && fullName(member),
  [`${side}Image`]: member?.personalData?.images?.profileId,
})

const membersById = (teamId: string) =>
  new Map(db.Professionals.find(inTeam(teamId), MEMBER_FIELDS).map(member => [member._id, member]))

/** Returns the conversations of a client, with the present names and pictures of the team members. */
export function ownConversations({ teamId, client }: Caller): Conversation[] {
  if (!teamId || !client) return []
  const members = membersById(teamId)
  return db.Conversations.find({ clientId: client._id }).map(conversation => ({
    ...conversation,
    ...memberSide('professional', members.get(conversation.professionalId!)),
  }))
}

/**
 * Caches a map of clients by id for each list of clients. The store returns the same list object until one of its
 * clients changes.
 */
const mapsByList = new WeakMap<readonly Client[], ReadonlyMap<string, Client>>()
const mapById = (clients: readonly Client[]) => {
  const known = mapsByList.get(clients) ?? new Map(clients.map(client => [client._id, client]))
  mapsByList.set(clients, known)
  return known
}

const isUnread = ({ professionalRead }: Conversation) => professionalRead === false
const unreadFirst = (one: Conversation, other: Conversation) =>
  Number(isUnread(other)) - Number(isUnread(one)) ||
  (other.lastMessageDate?.getTime() ?? 0) - (one.lastMessageDate?.getTime() ?? 0)

/**
 * Whether the user has a second list with all clients, including the clients of colleagues. Without this second list,
 * the list of assigned clients also contains other clients with unread messages.
 */
const chatsWithAll = ({ professional }: Caller) => professional?.preferences?.chat?.withAll !== 'no'

interface Page {
  limit: number
  search: string
}
const WHOLE_LIST: Page = { limit: Infinity, search: '' }

/** Returns the clients with whom a team member has a conversation or can begin one, and their number. */
export function clientPartners(
  caller: Caller,
  scope: 'assigned' | 'all' = 'assigned',
  { limit, search }: Page = WHOLE_LIST,
) {
  const own = caller.professional?._id
  if (!own) return {}
  const clients = db.Clients.find(visibleClients(caller), CLIENT_FIELDS)
  const known = mapById(clients)
  // Clients without a collaborator are in every list. Otherwise, nobody would answer them.
  const isInScope = ({ subscriptionData: { collaboratorId = [] } }: Client) =>
    scope === 'all' || collaboratorId.includes(own) || !collaboratorId.length
  const isFound = bySearch(caller, search)

  const conversations = db.Conversations.find({ professionalId: own }).filter(({ clientId }) =>
    known.has(clientId!),
  )
  const inScope = conversations.filter(
    conversation =>
      isInScope(known.get(conversation.clientId!)!) || (!chatsWithAll(caller) && isUnread(conversation)),
  )
  const found = inScope.filter(({ clientId }) => isFound(known.get(clientId!)!)).sort(unreadFirst)
  const talkedTo = new Set(conversations.map(({ clientId }) => clientId))
  const others = clients.filter(
    client =>
      !client.subscriptionData.archived && !talkedTo.has(client._id) && isInScope(client) && isFound(client),
  )
  const free = Math.max(0, limit - found.length)
  const unread = inScope.filter(isUnread).length
  return {
    Conversations: found
      .slice(0, limit)
      .map(conversation => ({ ...conversation, ...clientSide(known.get(conversation.clientId!)!) })),
    Clients: free ? sortClients(others, { orderBy: 'personalData.name', order: 1 }).slice(0, free) : [],
    counts: {
      partners: found.length + others.length,
      unread,
      unreadBeyond: conversations.filter(isUnread).length - unread,
    },
  }
}

/**
 * Returns the team member's conversation with one client. The page asks for it when the open chat is not in the loaded
 * part of the list.
 */
export function conversationWith(caller: Caller, clientId: string) {
  const own = caller.professional?._id
  const Clients = own
    ? db.Clients.find({ ...visibleClients(caller), _id: clientId }, OF_CLIENTS.inMenus(caller))
    : []
  const [client] = Clients
  if (!client) return {}
  const conversations = db.Conversations.find({ clientId, professionalId: own })
  return { Clients, Conversations: conversations.map(found => ({ ...found, ...clientSide(client) })) }
}

export function teamConversations({ teamId, professional }: Caller): Conversation[] {
  if (!teamId || !professional) return []
  const { _id: own } = professional
  const members = membersById(teamId)
  return db.Conversations.find({ $or: [{ managerId: own }, { collaboratorId: own }] }).map(conversation => {
    const collaborator = members.get(conversation.collaboratorId!)
    return {
      ...conversation,
      ...memberSide('manager', members.get(conversation.managerId!)),
      ...memberSide('collaborator', collaborator),
      collaboratorArchived: collaborator?.subscriptionData?.archived,
    }
  })
}
