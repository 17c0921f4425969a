import type { Client } from '@/both/contract/clients'
import { checkWantedEmail, confirmingPath, createInvited, hasPassword, invitationPath } from '../accounts'
import { refuse } from '../../connection/refuse'
import { isUnconfirmedAddress } from '../../mails/outbox'
import { isUnverifiedAccount, readerOf } from '../../mails/reader'
import { db } from '../../store/store'
import { giveAccess, tellOfOffer } from './clientMails'

/**
 * Sends a mail with access to the app. Its link leads to the choice of a password or, if there is one already, to the
 * sign-in. After the choice of a password, the page `wanted` opens.
 */
export function sendAccess(client: Client, choosesPassword: boolean, wanted?: string) {
  const { email, name } = client.personalData
  if (!email) return refuse('noEmail', 'Este cliente no tiene correo electrónico.')
  const { userId, owner, language } = addresseeOf(client, email)
  giveAccess(
    { email, name: isUnverifiedAccount(userId) ? '' : name, userId },
    owner,
    choosesPassword || !hasPassword(userId) ? invitationPath(userId, wanted) : signInPath(userId),
    language,
  )
}

/**
 * Tells a client by mail that a plan is offered in the app. Clients without a password can choose one by its link.
 * Returns true if the mail is delivered now.
 */
export function offerPlan(client: Client, plan: string) {
  const { email, name } = client.personalData
  if (!email) return false
  const { userId, owner, language } = addresseeOf(client, email)
  const path = hasPassword(userId) ? undefined : invitationPath(userId)
  tellOfOffer({ email, name, userId }, owner, plan, language, path)
  return !!path || !isUnconfirmedAddress(email)
}

/** Clients who chose their password without a mailed link have not confirmed their email yet. */
const signInPath = (userId: string) => {
  const { unconfirmed, email } = db.Users.findOne(userId)!
  return unconfirmed ? confirmingPath(userId, email) : '/acceso'
}

/**
 * Returns the account, the business and the language for a mail. Creates the account if this is the first such mail.
 */
function addresseeOf({ _id, userId: known, settings }: Client, email: string) {
  const userId = known ?? createInvited(email, settings)
  if (!known) db.Clients.change(_id, client => (client.userId = userId))
  // If another account with this email was confirmed in the meantime, the link would not work.
  if (db.Users.findOne(userId)?.behind) checkWantedEmail(email)
  const { language, business } = readerOf(db.Clients.findOne(_id)!)
  return { userId, owner: business!, language }
}
