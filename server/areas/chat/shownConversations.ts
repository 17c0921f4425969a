import type { Conversation } from '@/both/contract/chat'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import type { Caller } from '../../connection/caller'
import { inTeam, visibleClients } from '../../connection/rights'
import { db } from '../../store/store'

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

/** Each with the present name and picture of the one whom the caller talks to. */
export function clientConversations(caller: Caller, scope: 'assigned' | 'all' = 'assigned'): Conversation[] {
  const { teamId, client, professional } = caller
  if (!teamId) return []
  if (caller.role === 'client') {
    const members = membersById(teamId)
    return db.Conversations.find({ clientId: client!._id }).map(conversation => ({
      ...conversation,
      ...memberSide('professional', members.get(conversation.professionalId!)),
    }))
  }
  const own = professional!._id
  const clients = new Map(
    db.Clients.find(visibleClients(caller), CLIENT_FIELDS).map(found => [found._id, found]),
  )
  return db.Conversations.find({ professionalId: own }).flatMap(conversation => {
    const partner = clients.get(conversation.clientId!)
    const isWanted = partner && (scope === 'all' || partner.subscriptionData.collaboratorId?.includes(own))
    return isWanted ? [{ ...conversation, ...clientSide(partner) }] : []
  })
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
