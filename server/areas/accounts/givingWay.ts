import type { User } from '@/both/contract/core'
import { db } from '../../store/store'
import { dropWaiting } from '../../mails/outbox'
import { isUnknown, isUnverifiedAccount } from '../../mails/reader'
import { written } from '../../texts'
import {
  checkNewEmail,
  claimEmail,
  endPasswordLinks,
  hasPassword,
  insertUser,
  isFreeEmail,
  normalEmail,
  revokeAccess,
  userByEmail,
} from './accounts'
import { isNewStart } from './proofs'

// Decides which account gets an email. It belongs to the person who proves to read it, by opening a link that was sent
// there. An unconfirmed account with the same email keeps its data, but loses the email. If a team invites such an
// email, the new account is marked as `behind` the other one, until the reader of the invitation accepts.

/** True if the account with this email is unconfirmed. The real owner of the email can then sign up with it. */
export const isEmailUnconfirmed = (email: string) => !!userByEmail(email)?.unconfirmed

/** Refuses an email that a confirmed account uses. Only for users who will confirm the email by a mailed link. */
export const checkWantedEmail = (email: string) => void (isEmailUnconfirmed(email) || checkNewEmail(email))

/**
 * True if the reader of a mailed link can sign up with this email. Another account only loses it if the mail says so.
 */
export const canSignUp = (email: string, proof: string) =>
  isFreeEmail(email) || (isEmailUnconfirmed(email) && isNewStart(proof, email))

/**
 * True if the account with this email may belong to anybody, so that a team can invite the email regardless. Otherwise,
 * a visitor could prevent the invitation, and the team would learn that this account exists. An account that a team has
 * created, or whose client has paid, belongs to a real person. It only loses the email if the reader asks for that.
 */
function canStandBehind(email: string) {
  const user = userByEmail(email)
  const client = user && db.Clients.findOne({ userId: user._id })
  return client ? isUnknown(client) : isUnverifiedAccount(user?._id)
}
export const canBeInvited = (email: string) => isFreeEmail(email) || canStandBehind(email)
export const checkInvitedEmail = (email: string) => void (canStandBehind(email) || checkNewEmail(email))

/**
 * Returns the mark for an account that gets its email from a team. If another account has the email, the reader of the
 * invitation decides between them.
 */
function placeFor(email: string): Pick<User, 'behind'> {
  if (canStandBehind(email)) return { behind: true }
  claimEmail(email)
  return { behind: undefined }
}

/**
 * Creates the account of an invited person, who chooses the password by a mailed link, and then has the email for good.
 */
export const createInvited = (email: string, profile?: User['profile']) =>
  insertUser(email, 'client', { profile, ...placeFor(email) })

/**
 * Changes the email of an account for a team. Check `mayGetEmail` first. Everybody is signed out: from now on, only the
 * reader of the new email can get in.
 */
export function giveEmail(userId: string, email: string) {
  const place = placeFor(email)
  revokeAccess(userId)
  dropWaiting(db.Users.findOne(userId)!.email)
  writeEmail(userId, normalEmail(email))
  db.Users.change(userId, user => Object.assign(user, place, { unconfirmed: true }))
}

/** Writes the email into the account and the documents of its person. No mails are sent to an empty email. */
export function writeEmail(userId: string, email: string) {
  db.Users.change(userId, user => (user.email = email))
  for (const { _id } of db.Clients.find({ userId }))
    db.Clients.change(_id, ({ personalData }) => (personalData.email = email))
  for (const { _id } of db.Professionals.find({ userId }))
    db.Professionals.change(_id, own => (own.personalData = { ...own.personalData, email }))
}

/** True if another account has got the email for good. No mailed link can open this account any more. */
export function hasLostEmail({ email, behind }: User) {
  return !email || (!!behind && !isEmailUnconfirmed(email) && !isFreeEmail(email))
}
/** True if a team may change the email of this user: nobody has signed in with it yet, or nobody can any more. */
export const mayGetEmail = (user: User) => !hasPassword(user._id) || hasLostEmail(user)

let endRegistration = (_user: User) => false
/**
 * Called once by `sign-up`, which knows the data of trainers. `end` deletes a registration that was never finished, and
 * otherwise returns false.
 */
export const setRegistrationCleanup = (end: typeof endRegistration) => void (endRegistration = end)

/**
 * Takes the email from an unconfirmed account. Call it in the transaction in which somebody proves to read the email.
 */
export function takeEmail(email: string) {
  const holder = userByEmail(email)
  if (holder?.unconfirmed && !endRegistration(holder)) {
    endPasswordLinks(holder._id)
    dropWaiting(holder.email)
    writeEmail(holder._id, '')
  }
  claimEmail(email)
}

/** Returns a warning for readers of an invitation if another account loses the email. `userId`: the invited account. */
export const lostEmailWarning = (email: string, userId?: string) =>
  userByEmail(email)?._id !== userId && isEmailUnconfirmed(email) ? written('accounts.ended') : undefined
