import type { Client } from '@/both/contract/clients'
import { checkWantedEmail, confirmingPath, createInvited, hasPassword, invitationPath } from '../accounts'
import { refuse } from '../../connection/refuse'
import { isUnconfirmedAddress } from '../../mails/outbox'
import { mayBeAnybody, readerOf } from '../../mails/reader'
import { db } from '../../store/store'
import { giveAccess, tellOfOffer } from './clientMails'

/**
 * Mails a way into the app, with a link to choose a password or, for who has one, to the sign-in. Who has chosen one goes
 * on to the page that was wanted.
 */
export function sendAccess(client: Client, choosesPassword: boolean, wanted?: string) {
  const { email, name } = client.personalData
  if (!email) return refuse('noEmail', 'Este cliente no tiene correo electrónico.')
  const { userId, owner, language } = addresseeOf(client, email)
  giveAccess(
    { email, name: mayBeAnybody(userId) ? '' : name, userId },
    owner,
    choosesPassword || !hasPassword(userId) ? invitationPath(userId, wanted) : signInPath(userId),
    language,
  )
}

/** Mails that a plan waits in the app, with the way in for who has not chosen a password yet. Tells whether it arrives. */
export function offerPlan(client: Client, plan: string) {
  const { email, name } = client.personalData
  if (!email) return false
  const { userId, owner, language } = addresseeOf(client, email)
  const path = hasPassword(userId) ? undefined : invitationPath(userId)
  tellOfOffer({ email, name, userId }, owner, plan, language, path)
  return !!path || !isUnconfirmedAddress(email)
}

/** Whoever has chosen the password by no link has not shown yet that the address is theirs. */
const signInPath = (userId: string) => {
  const { unconfirmed, email } = db.Users.findOne(userId)!
  return unconfirmed ? confirmingPath(userId, email) : '/acceso'
}

/** Whom and for whom to write to. The client's account begins with the first mail of this kind. */
function addresseeOf({ _id, userId: known, settings }: Client, email: string) {
  const userId = known ?? createInvited(email, settings)
  if (!known) db.Clients.change(_id, client => (client.userId = userId))
  // Another account with the address was confirmed meanwhile: the link would open nothing.
  if (db.Users.findOne(userId)?.behind) checkWantedEmail(email)
  const { language, business } = readerOf(db.Clients.findOne(_id)!)
  return { userId, owner: business!, language }
}
