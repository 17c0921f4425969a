import type { Client } from '@/both/contract/core'
import type { Selector } from '@/both/selector/types'
import type { Caller } from './caller'
import { refuse } from './refuse'
import { db } from './store'

/** The user's id; refuses a visitor. */
export const signedIn = (caller: Caller) =>
  caller.userId ?? refuse('notSignedIn', 'Inicia sesión para continuar.')

/** The caller's own document; refuses everyone but professionals and collaborators. */
export function professionalSide(caller: Caller) {
  signedIn(caller)
  const own = caller.role === 'client' ? undefined : caller.professional
  return own ?? refuse('notAllowed', 'No tienes permiso para hacer esto.')
}

/** The professional id of the owner of the caller's team. */
export const teamOf = (caller: Caller) =>
  professionalSide(caller) && (caller.teamId ?? refuse('notAllowed', 'No perteneces a ningún equipo.'))

/** The clients that the caller may see: the team's, or for a client the own document. */
export const visibleClients = (caller: Caller): Selector =>
  caller.role === 'client'
    ? { userId: signedIn(caller) }
    : { 'subscriptionData.professionalId': teamOf(caller) }

/** A client that the caller may see. Says the same of one that does not exist and of another team's. */
export const ownClient = (caller: Caller, clientId: string): Client =>
  db.Clients.findOne({ ...visibleClients(caller), _id: clientId }) ??
  refuse('notFound', 'No hemos encontrado a este cliente.')
