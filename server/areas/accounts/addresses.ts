import type { User } from '@/both/contract/core'
import { refuse } from '../../connection/refuse'
import { isSealed, sealOf } from '../../connection/seals'
import { dropWaiting, sendWaiting } from '../../mails/outbox'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { announceNewEmail, askToConfirm } from './accountMails'
import { endPasswordLinks, forgetChange } from './accounts'
import { canBeginAnew, takeEmail, writeEmail } from './givingWay'

const LONGEST_CHANGE = 2 * 24 * 3_600_000
/** Whoever finds an open phone must not get the account by it months later. */
const isWanted = ({ newEmailAt }: User) =>
  !!newEmailAt && now().getTime() - newEmailAt.getTime() <= LONGEST_CHANGE

/** Of whose account a link speaks that was sent to an address, and of which address. */
export function meantBy(token: string): { user: User; email: string } {
  const [userId = '', seal = ''] = token.split('.')
  const user = db.Users.findOne(userId)
  const isOf = (email?: string) => !!email && isSealed(seal, userId, email)
  const email = isOf(user?.newEmail) && isWanted(user!) ? user!.newEmail : user?.email
  return user && email && isOf(email)
    ? { user, email }
    : refuse('linkEnded', 'Este enlace ya se ha utilizado o ha caducado.')
}

/** What the page of a mailed link has to know: the language of the account, once it has one, and what page was wanted. */
export function queryFor(userId: string, next?: string) {
  const lang = db.Users.findOne(userId)?.profile?.language
  const query = new URLSearchParams({ ...(lang && { lang }), ...(next && { next }) })
  return query.size ? `?${query}` : ''
}

/** Where the reader of a mail to this address shows that it is theirs. */
export const confirmingPath = (userId: string, email: string) =>
  `/correo/${userId}.${sealOf(userId, email)}${queryFor(userId)}`

/** For whoever has shown to be the account's owner, and to read what is sent to its address. Gives the user's id. */
export function confirmAddress(userId: string) {
  const { unconfirmed, email, behind } = db.Users.findOne(userId)!
  if (!unconfirmed) return userId
  if (behind) takeEmail(email)
  db.Users.change(userId, user => {
    delete user.behind
    delete user.unconfirmed
    delete user.byVisitor
  })
  sendWaiting(email)
  return userId
}

export const mailConfirmation = (user: User, email = user.email) =>
  askToConfirm(email, user, confirmingPath(user._id, email), email !== user.email && canBeginAnew(email))

/** The former address opened the account until now, and so did the links that were sent there. */
export function replaceEmail(user: User, email: string) {
  const { _id, email: former, unconfirmed } = user
  takeEmail(email)
  db.Users.change(_id, forgetChange)
  endPasswordLinks(_id)
  writeEmail(_id, email)
  if (unconfirmed) dropWaiting(former)
  else announceNewEmail(former, db.Users.findOne(_id)!)
}
