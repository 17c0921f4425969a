import type { User } from '@/both/contract/core'
import { db } from '../../store/store'
import { dropWaiting } from '../../mails/outbox'
import { isUnknown, mayBeAnybody } from '../../mails/reader'
import { written } from '../../texts'
import {
  checkNewEmail,
  claimEmail,
  endPasswordLinks,
  hasPassword,
  insertUser,
  isFreeEmail,
  normalEmail,
  shutOut,
  userByEmail,
} from './accounts'
import { isNewStart } from './proofs'

// An address belongs to whoever shows by a mail to read it. Whoever has had it until then keeps all but the address.

/** Nobody has shown yet that an account with this address is theirs, whoever has made it. */
export const canBeginAnew = (email: string) => !!userByEmail(email)?.unconfirmed

/** For somebody who is going to show by a mail that the address is theirs. */
export const checkWantedEmail = (email: string) => void (canBeginAnew(email) || checkNewEmail(email))

/** Whoever comes by a link of a mail can sign up, as far as its reader was asked whether another account loses the address. */
export const canSignUp = (email: string, proof: string) =>
  isFreeEmail(email) || (canBeginAnew(email) && isNewStart(proof, email))

/**
 * A visitor must not keep others from being invited, and nobody who invites learns of the visitor's account. One that a
 * team has made, or whose client has paid, is somebody's, and loses the address only to its reader, who has asked for that.
 */
function canStandBehind(email: string) {
  const user = userByEmail(email)
  const client = user && db.Clients.findOne({ userId: user._id })
  return client ? isUnknown(client) : mayBeAnybody(user?._id)
}
export const canBeInvited = (email: string) => isFreeEmail(email) || canStandBehind(email)
export const checkInvitedEmail = (email: string) => void (canStandBehind(email) || checkNewEmail(email))

/** What an account is marked with that gets the address from a team. Where another one stands in front, the reader chooses. */
function placeFor(email: string): Pick<User, 'behind'> {
  if (canStandBehind(email)) return { behind: true }
  claimEmail(email)
  return { behind: undefined }
}

/** The account of somebody who chooses a password by a link of a mail, and has the address from then on. */
export const createInvited = (email: string, profile?: User['profile']) =>
  insertUser(email, 'client', { profile, ...placeFor(email) })

/** For whom `mayGetEmail`. From now on only the reader of the new address comes in, whoever has had the account before. */
export function giveEmail(userId: string, email: string) {
  const place = placeFor(email)
  shutOut(userId)
  dropWaiting(db.Users.findOne(userId)!.email)
  writeEmail(userId, normalEmail(email))
  db.Users.change(userId, user => Object.assign(user, place, { unconfirmed: true }))
}

/** Wherever the address of somebody stands. Whoever has none is written to nowhere. */
export function writeEmail(userId: string, email: string) {
  db.Users.change(userId, user => (user.email = email))
  for (const { _id } of db.Clients.find({ userId }))
    db.Clients.change(_id, ({ personalData }) => (personalData.email = email))
  for (const { _id } of db.Professionals.find({ userId }))
    db.Professionals.change(_id, own => (own.personalData = { ...own.personalData, email }))
}

/** Another account has the address of this one, which no link opens any more. */
export function hasLostEmail({ email, behind }: User) {
  return !email || (!!behind && !canBeginAnew(email) && !isFreeEmail(email))
}
/** Whether a team may write another address for somebody: nobody has come in by this one, or can any more. */
export const mayGetEmail = (user: User) => !hasPassword(user._id) || hasLostEmail(user)

let endRegistration = (_user: User) => false
/** Handed down by who knows what a trainer has: ends a registration that was never finished, and tells whether it was one. */
export const useUnfinished = (end: typeof endRegistration) => void (endRegistration = end)

/** Belongs inside the transaction in which somebody has shown by a mail that the address is theirs. */
export function takeEmail(email: string) {
  const holder = userByEmail(email)
  if (holder?.unconfirmed && !endRegistration(holder)) {
    endPasswordLinks(holder._id)
    dropWaiting(holder.email)
    writeEmail(holder._id, '')
  }
  claimEmail(email)
}

/** What the reader of an invitation has to know. `userId` is the account that it is for, if there is one. */
export const endedBy = (email: string, userId?: string) =>
  userByEmail(email)?._id !== userId && canBeginAnew(email) ? written('accounts.ended') : undefined
