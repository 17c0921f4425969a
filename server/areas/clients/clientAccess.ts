import type { Client } from '@/both/contract/clients'
import { checkWantedEmail, confirmingPath, createInvited, hasPassword, invitationPath } from '../accounts'
import { refuse } from '../../rights/refuse'
import { isUnconfirmedAddress } from '../../mails/outbox'
import { isUnverifiedAccount, recipientOf } from '../../mails/recipients'
import { db } from '../../store/store'
import { mailAccess, mailOffer } from './clientMails'

/**
 * Mails a client a link to the app. The link opens the sign-in or, with `choosesPassword` or if the account has no
 * password yet, a page for choosing a password. After that, the page `nextPage` opens.
 */
export function sendAccess(client: Client, choosesPassword: boolean, nextPage?: string) {
  const { email, name } = client.personalData
  if (!email) return refuse('noEmail')
  const { userId, owner, language } = prepareRecipient(client, email)
  mailAccess(
    { email, name: isUnverifiedAccount(userId) ? '' : name, userId },
    owner,
    choosesPassword || !hasPassword(userId) ? invitationPath(userId, nextPage) : signInPath(userId),
    language,
  )
}

/**
 * Tells a client by mail that a plan is offered in the app. If the client has no password yet, the mail has a link for
 * choosing one. Returns false if the mail has to wait until the client confirms the email.
 */
export function offerPlan(client: Client, plan: string) {
  const { email, name } = client.personalData
  if (!email) return false
  const { userId, owner, language } = prepareRecipient(client, email)
  const path = hasPassword(userId) ? undefined : invitationPath(userId)
  mailOffer({ email, name, userId }, owner, plan, language, path)
  return !!path || !isUnconfirmedAddress(email)
}

/** Returns the path for signing in. If the client's email is not confirmed yet, opening this path confirms it. */
const signInPath = (userId: string) => {
  const { unconfirmed, email } = db.Users.findOne(userId)!
  return unconfirmed ? confirmingPath(userId, email) : '/acceso'
}

/** Returns the account, the business and the language for a mail. Creates the account if the client has none. */
function prepareRecipient({ _id, userId: known, settings }: Client, email: string) {
  const userId = known ?? createInvited(email, settings)
  if (!known) db.Clients.change(_id, client => (client.userId = userId))
  // `behind`: another account has the same email. Throws if that account is confirmed, because the link in the mail
  // would not work.
  if (db.Users.findOne(userId)?.behind) checkWantedEmail(email)
  const { language, business } = recipientOf(db.Clients.findOne(_id)!)
  return { userId, owner: business!, language }
}
