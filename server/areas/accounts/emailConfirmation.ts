/**
 * Links by which users confirm the email of their account, or change it. See `confirmEmail` for the method that the
 * linked page calls.
 */
import type { User } from '@/both/contract/core'
import { refuse } from '../../rights/refuse'
import { isSignedBy, sign } from '../../rights/signatures'
import { deleteWaitingMails, sendWaitingMails } from '../../mails/outbox'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { announceNewEmail, askToConfirm } from './accountMails'
import { endPasswordLinks, clearPendingEmail } from './accounts'
import { isEmailUnconfirmed, takeEmail, writeEmail } from './emailOwnership'

const LONGEST_CHANGE = 2 * 24 * 3_600_000
/**
 * A requested change of email is only valid for two days. Otherwise, a person who finds an unlocked phone could request
 * a change, and take over the account months later.
 */
const isChangePending = ({ newEmailAt }: User) =>
  !!newEmailAt && now().getTime() - newEmailAt.getTime() <= LONGEST_CHANGE

/** Returns the account and the email that a mailed link confirms. Refuses links that have ended. */
export function accountOfLink(token: string): { user: User; email: string } {
  const [userId = '', seal = ''] = token.split('.')
  const user = db.Users.findOne(userId)
  const isOf = (email?: string) => !!email && isSignedBy(seal, userId, email)
  const email = isOf(user?.newEmail) && isChangePending(user!) ? user!.newEmail : user?.email
  return user && email && isOf(email) ? { user, email } : refuse('linkEnded')
}

/** Returns the query of a mailed link: the language of the account, if known, and the page to open next. */
export function queryFor(userId: string, next?: string) {
  const lang = db.Users.findOne(userId)?.profile?.language
  const query = new URLSearchParams({ ...(lang && { lang }), ...(next && { next }) })
  return query.size ? `?${query}` : ''
}

/** Returns the path of the link that confirms this email. */
export const confirmingPath = (userId: string, email: string) =>
  `/correo/${userId}.${sign(userId, email)}${queryFor(userId)}`

/**
 * Marks the email of the account as confirmed, and sends the mails that were waiting for this. Returns the user's id.
 * Call it only if the user has access to the account, and has opened a link that was mailed to this email.
 */
export function confirmAddress(userId: string) {
  const { unconfirmed, email, behind } = db.Users.findOne(userId)!
  if (!unconfirmed) return userId
  if (behind) takeEmail(email)
  db.Users.change(userId, user => {
    delete user.behind
    delete user.unconfirmed
    delete user.byVisitor
  })
  sendWaitingMails(email)
  return userId
}

export const mailConfirmation = (user: User, email = user.email) =>
  askToConfirm(
    email,
    user,
    confirmingPath(user._id, email),
    email !== user.email && isEmailUnconfirmed(email),
  )

/**
 * Gives the account another email, whose owner has confirmed it. Links that were sent to the previous email stop
 * working.
 */
export function replaceEmail(user: User, email: string) {
  const { _id, email: former, unconfirmed } = user
  takeEmail(email)
  db.Users.change(_id, clearPendingEmail)
  endPasswordLinks(_id)
  writeEmail(_id, email)
  if (unconfirmed) deleteWaitingMails(former)
  else announceNewEmail(former, db.Users.findOne(_id)!)
}
