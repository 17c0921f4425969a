/**
 * Functions that check what a caller may do. Most of them return what the caller may use, such as the id of the team,
 * and refuse all other callers. Every method and publication uses these functions.
 */
import type { Client } from '@/both/contract/clients'
import type { Who } from '@/both/contract/define'
import { isAllowed, type Permission } from '@/both/permissions'
import type { Selector } from '@/both/selector/types'
import { db } from '../store/store'
import type { Caller } from './caller'
import { refuse } from './refuse'

/** Returns the user's id. Refuses visitors. */
export const signedIn = (caller: Caller) => caller.userId ?? refuse('notSignedIn')

export const isProfessionalSide = ({ role }: Caller) => role === 'professional' || role === 'collaborator'

/**
 * Calls `deliver` with the id of the caller's team, and returns the result. For clients and visitors, returns an empty
 * result instead of an error.
 */
export const forTeam = <D>(caller: Caller, deliver: (teamId: string) => D) =>
  isProfessionalSide(caller) && caller.teamId ? deliver(caller.teamId) : {}

/** Returns the caller's document in `Professionals`. Refuses everybody but trainers and their collaborators. */
export function professionalSide(caller: Caller) {
  signedIn(caller)
  const own = caller.role === 'client' ? undefined : caller.professional
  return own ?? refuse('notAllowed')
}

/**
 * Returns the caller's document in `Professionals`. Refuses the call if `professionalId` is the id of somebody else.
 */
export function ownProfile(caller: Caller, professionalId: string) {
  const own = professionalSide(caller)
  return own._id === professionalId ? own : refuse('notAllowed')
}

/** Returns the professional id of the owner of the caller's team. */
export const teamOf = (caller: Caller) => professionalSide(caller) && (caller.teamId ?? refuse('notAllowed'))

/** Returns the caller's document in `Professionals`. Refuses everybody but the owner of a team. */
export const ownerOnly = (caller: Caller) =>
  signedIn(caller) && caller.role === 'professional' ? professionalSide(caller) : refuse('notAllowed')

/**
 * Selects the owner and the collaborators of a team, including former collaborators, whose work still belongs to the
 * team.
 */
export const inTeam = (teamId: string): Selector => ({
  $or: [{ _id: teamId }, { 'subscriptionData.teamProfessional': teamId }],
})
/** Selects the current members of a team, without those who have left. */
export const presentIn = (teamId: string): Selector => ({
  ...inTeam(teamId),
  'subscriptionData.status': { $ne: 'canceled' },
})
export const presentMembers = (teamId: string) =>
  db.Professionals.find(presentIn(teamId), { fields: { _id: 1 } }).map(({ _id }) => _id)
export const presentMember = (teamId: string, professionalId: string) =>
  db.Professionals.findOne({ ...presentIn(teamId), _id: professionalId })
export const teamMember = (teamId: string, professionalId: string) =>
  presentMember(teamId, professionalId) ?? refuse('personGone')

/** Returns the ids of the team's owner and collaborators, including former ones. */
export const membersOf = (teamId: string) =>
  db.Professionals.find(inTeam(teamId), { fields: { _id: 1 } }).map(({ _id }) => _id)

/** Refuses collaborators to whom the owner has not given the permission. The error names the missing permission. */
export function permitted(caller: Caller, permission: Permission) {
  professionalSide(caller)
  if (!isPermitted(caller, permission)) refuse('notAllowed', { lacks: permission })
}
/**
 * Whether the caller has planned this event. Team members may always delete their own events, even after they have lost
 * the permission to plan such events.
 */
export const isPlannedBy = ({ professional }: Caller, event: { professionalId: string }) =>
  !!professional && event.professionalId === professional._id

export const permittedAll = (caller: Caller, needed: readonly Permission[]) => {
  for (const permission of needed) permitted(caller, permission)
}
/**
 * Selects only the permissions of the team. Many publications depend on them, and must not run again when other fields
 * of the owner change.
 */
const SETTINGS = { fields: { 'preferences.colab': 1 } } as const
export const isPermitted = ({ role, teamId }: Pick<Caller, 'role' | 'teamId'>, permission: Permission) =>
  isAllowed(permission, role, teamId ? db.Professionals.findOne(teamId, SETTINGS) : undefined)

const IS: Record<Exclude<Who, Permission>, (caller: Caller) => boolean> = {
  anyone: () => true,
  signedIn: ({ userId }) => !!userId,
  client: ({ role }) => role === 'client',
  team: isProfessionalSide,
  owner: ({ role }) => role === 'professional',
}
const isPermission = (who: Who): who is Permission => !Object.hasOwn(IS, who)

/** Refuses callers who do not belong to the `allowed` users. */
export function admit(caller: Caller, allowed: Who | readonly Who[]) {
  const isOneOf = (who: Who) => (isPermission(who) ? isPermitted(caller, who) : IS[who](caller))
  const admitted = [allowed].flat()
  if (admitted.some(isOneOf)) return
  signedIn(caller)
  const permission = admitted.find(isPermission)
  if (permission && isProfessionalSide(caller)) permitted(caller, permission)
  refuse('notAllowed')
}

/**
 * Selects the clients that the caller may see. The owner of a team sees all of its clients, collaborators see the
 * clients who are assigned to them, and clients see themselves.
 */
export function visibleClients(caller: Caller): Selector {
  if (caller.role === 'client') return { userId: signedIn(caller) }
  const ofTeam = { 'subscriptionData.professionalId': teamOf(caller) }
  if (caller.role === 'professional') return ofTeam
  return { ...ofTeam, 'subscriptionData.collaboratorId': professionalSide(caller)._id }
}

/**
 * Returns a client that the caller may see. The error is the same for clients of other teams and for unknown ids, so
 * that it does not reveal which ids exist.
 */
export const ownClient = (caller: Caller, clientId: string): Client =>
  db.Clients.findOne({ ...visibleClients(caller), _id: clientId }) ?? refuse('notFound')

/** Returns a client whom the caller looks after. Refuses callers who are clients themselves. */
export const managedClient = (caller: Caller, clientId: string) =>
  professionalSide(caller) && ownClient(caller, clientId)
