import type { Client } from '@/both/contract/clients'
import type { Who } from '@/both/contract/define'
import { isAllowed, type Permission } from '@/both/permissions'
import type { Selector } from '@/both/selector/types'
import { db } from '../store/store'
import type { Caller } from './caller'
import { Refused, refuse } from './refuse'

const NOT_ALLOWED = 'No tienes permiso para hacer esto.'
const denied = () => refuse('notAllowed', NOT_ALLOWED)

/** The user's id; refuses a visitor. */
export const signedIn = (caller: Caller) =>
  caller.userId ?? refuse('notSignedIn', 'Inicia sesión para continuar.')

export const isProfessionalSide = ({ role }: Caller) => role === 'professional' || role === 'collaborator'

/** What publications deliver to the members of a team; clients and visitors get nothing. */
export const forTeam = <D>(caller: Caller, deliver: (teamId: string) => D) =>
  isProfessionalSide(caller) && caller.teamId ? deliver(caller.teamId) : {}

/** The caller's own document; refuses everyone but professionals and collaborators. */
export function professionalSide(caller: Caller) {
  signedIn(caller)
  const own = caller.role === 'client' ? undefined : caller.professional
  return own ?? denied()
}

/** The caller's own document, when that is the one which is asked for. */
export function ownProfile(caller: Caller, professionalId: string) {
  const own = professionalSide(caller)
  return own._id === professionalId ? own : refuse('notAllowed', 'Este no es tu perfil.')
}

/** The professional id of the owner of the caller's team. */
export const teamOf = (caller: Caller) =>
  professionalSide(caller) && (caller.teamId ?? refuse('notAllowed', 'No perteneces a ningún equipo.'))

/** The caller's own document; refuses everyone but the owner of a team. */
export const ownerOnly = (caller: Caller) =>
  signedIn(caller) && caller.role === 'professional' ? professionalSide(caller) : denied()

export const ownerSettles = () => refuse('ownerSettles', 'Solo el propietario del equipo puede cambiar esto.')

/** The owner and the collaborators of a team, also those who have left: what they made is still the team's. */
export const inTeam = (teamId: string): Selector => ({
  $or: [{ _id: teamId }, { 'subscriptionData.teamProfessional': teamId }],
})
/** Those who can be chosen. */
export const presentIn = (teamId: string): Selector => ({
  ...inTeam(teamId),
  'subscriptionData.status': { $ne: 'canceled' },
})
export const presentMembers = (teamId: string) =>
  db.Professionals.find(presentIn(teamId), { fields: { _id: 1 } }).map(({ _id }) => _id)
export const presentMember = (teamId: string, professionalId: string) =>
  db.Professionals.findOne({ ...presentIn(teamId), _id: professionalId })
export const teamMember = (teamId: string, professionalId: string) =>
  presentMember(teamId, professionalId) ?? refuse('notFound', 'Esta persona ya no está en tu equipo.')

/** The ids of a team's owner and collaborators. */
export const membersOf = (teamId: string) =>
  db.Professionals.find(inTeam(teamId), { fields: { _id: 1 } }).map(({ _id }) => _id)

/** Refuses a collaborator to whom the team's owner has not given the permission, and names it. */
export function permitted(caller: Caller, permission: Permission) {
  professionalSide(caller)
  if (!isPermitted(caller, permission)) throw new Refused('notAllowed', NOT_ALLOWED, { lacks: permission })
}
/** Whoever has planned something can take it back, whatever that person may do by now. */
export const isPlannedBy = ({ professional }: Caller, event: { professionalId: string }) =>
  !!professional && event.professionalId === professional._id

export const permittedAll = (caller: Caller, needed: readonly Permission[]) => {
  for (const permission of needed) permitted(caller, permission)
}
/** Everybody in the team follows these, and need not hear of what else the owner changes. */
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

/** Refuses whom the contract does not name. */
export function admit(caller: Caller, allowed: Who | readonly Who[]) {
  const isOneOf = (who: Who) => (isPermission(who) ? isPermitted(caller, who) : IS[who](caller))
  const whoever = [allowed].flat()
  if (whoever.some(isOneOf)) return
  signedIn(caller)
  const permission = whoever.find(isPermission)
  if (permission && isProfessionalSide(caller)) permitted(caller, permission)
  denied()
}

/** The clients that the caller may see: an owner's all, a collaborator's assigned ones, for a client itself. */
export function visibleClients(caller: Caller): Selector {
  if (caller.role === 'client') return { userId: signedIn(caller) }
  const ofTeam = { 'subscriptionData.professionalId': teamOf(caller) }
  if (caller.role === 'professional') return ofTeam
  return { ...ofTeam, 'subscriptionData.collaboratorId': professionalSide(caller)._id }
}

/** A client that the caller may see. Says the same of one that does not exist and of another team's. */
export const ownClient = (caller: Caller, clientId: string): Client =>
  db.Clients.findOne({ ...visibleClients(caller), _id: clientId }) ??
  refuse('notFound', 'No hemos encontrado a este cliente.')

/** A client that the caller looks after, for what clients may not do themselves. */
export const managedClient = (caller: Caller, clientId: string) =>
  professionalSide(caller) && ownClient(caller, clientId)
