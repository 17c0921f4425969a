/**
 * Decides which account gets an email if several people want it. An email belongs to the person who opens a link that
 * was sent there. If an unconfirmed account has the same email, this account keeps its data, but loses the email.
 *
 * A team can invite a person although an unconfirmed account already has the person's email. The new account is then
 * marked as `behind`. It gets the email when the person accepts the invitation.
 */
import type { User } from '@/both/contract/core'
import { db } from '../../store/store'
import { deleteWaitingMails } from '../../mails/outbox'
import { isUnknownClient, isUnverifiedAccount } from '../../mails/recipients'
import { serverText } from '../../texts'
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

/** True if the account with this email is unconfirmed. The real owner of the email can then sign up with it. */
export const isEmailUnconfirmed = (email: string) => !!userByEmail(email)?.unconfirmed

/**
 * Refuses an email that a confirmed account uses. Use this check only if the user will confirm the email by a mailed
 * link.
 */
export const checkWantedEmail = (email: string) => void (isEmailUnconfirmed(email) || checkNewEmail(email))

/**
 * True if a visitor can sign up with this email. If an unconfirmed account has the email, this account will lose it.
 * The visitor then needs the `proof` from a mail that has announced this.
 */
export const canSignUp = (email: string, proof: string) =>
  isFreeEmail(email) || (isEmailUnconfirmed(email) && isNewStart(proof, email))

/**
 * True if a stranger may have created the account with this email. A team can then still invite the real owner of the
 * email. False if a team has created the account, or if its client has paid.
 */
function isHeldByVisitor(email: string) {
  const user = userByEmail(email)
  const client = user && db.Clients.findOne({ userId: user._id })
  return client ? isUnknownClient(client) : isUnverifiedAccount(user?._id)
}
export const canBeInvited = (email: string) => isFreeEmail(email) || isHeldByVisitor(email)
export const checkInvitedEmail = (email: string) => void (isHeldByVisitor(email) || checkNewEmail(email))

/**
 * Returns `behind: true` if a stranger may already have signed up with this email. The account of the invited person
 * then only gets the email when the person accepts the invitation. In all other cases, throws if the email is taken.
 */
function behindMarkFor(email: string): Pick<User, 'behind'> {
  if (isHeldByVisitor(email)) return { behind: true }
  claimEmail(email)
  return { behind: undefined }
}

/**
 * Creates the account of an invited person. The person chooses a password by a mailed link, which also confirms the
 * email.
 */
export const createInvited = (email: string, profile?: User['profile']) =>
  insertUser(email, 'client', { profile, ...behindMarkFor(email) })

/**
 * Changes the email of an account when its team asks for this. Check `mayGetEmail` first. Signs out all devices: from
 * now on, only the reader of the new email can sign in.
 */
export function changeEmailForTeam(userId: string, email: string) {
  const behindMark = behindMarkFor(email)
  revokeAccess(userId)
  deleteWaitingMails(db.Users.findOne(userId)!.email)
  writeEmail(userId, normalEmail(email))
  db.Users.change(userId, user => Object.assign(user, behindMark, { unconfirmed: true }))
}

/**
 * Writes the email into the account and the documents of its user. An empty email means that the account has lost its
 * email, and gets no mails.
 */
export function writeEmail(userId: string, email: string) {
  db.Users.change(userId, user => (user.email = email))
  for (const { _id } of db.Clients.find({ userId }))
    db.Clients.change(_id, ({ personalData }) => (personalData.email = email))
  for (const { _id } of db.Professionals.find({ userId }))
    db.Professionals.change(_id, own => (own.personalData = { ...own.personalData, email }))
}

/**
 * True if this account has lost its email to another, confirmed account. Mailed links can no longer open this account.
 */
export function hasLostEmail({ email, behind }: User) {
  return !email || (!!behind && !isEmailUnconfirmed(email) && !isFreeEmail(email))
}
/** True if a team may change the email of this user: there is no password yet, or the account has lost its email. */
export const mayGetEmail = (user: User) => !hasPassword(user._id) || hasLostEmail(user)

let endRegistration = (_user: User) => false
/**
 * Sets the function by which `takeEmail` deletes the unfinished registration of a trainer. The function returns true if
 * it has deleted a registration.
 */
export const setRegistrationCleanup = (end: typeof endRegistration) => void (endRegistration = end)

/**
 * Takes an email from the unconfirmed account that has it. Call it in the transaction that gives the email to its real
 * owner.
 */
export function takeEmail(email: string) {
  const holder = userByEmail(email)
  if (holder?.unconfirmed && !endRegistration(holder)) {
    endPasswordLinks(holder._id)
    deleteWaitingMails(holder.email)
    writeEmail(holder._id, '')
  }
  claimEmail(email)
}

/** If another account will lose the email, returns a warning for the invitation mail. `userId`: the invited account. */
export const lostEmailWarning = (email: string, userId?: string) =>
  userByEmail(email)?._id !== userId && isEmailUnconfirmed(email) ? serverText('accounts.ended') : undefined
