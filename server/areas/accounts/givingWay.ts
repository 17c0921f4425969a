import type { User } from '@/both/contract/core'
import { db } from '../../store/store'
import { dropWaiting } from '../../mails/outbox'
import { isUnknown, mayBeAnybody } from '../../mails/reader'
import { written } from '../../texts'
import {
  checkNewEmail,
  claimEmail,
  createAccount,
  endPasswordLinks,
  insertUser,
  isFreeEmail,
  normalEmail,
  userByEmail,
} from './accounts'
import { isNewStart } from './proofs'

/** Nobody has shown yet that an account with this address is theirs, whoever has made it. */
export const canBeginAnew = (email: string) => !!userByEmail(email)?.unconfirmed

/** For somebody who is going to show by a mail that the address is theirs. */
export const checkWantedEmail = (email: string) => void (canBeginAnew(email) || checkNewEmail(email))

/**
 * A visitor must not keep others from being invited, and nobody who invites learns of the visitor's account. One that a
 * team has made, or whose client has paid, is somebody's: only whoever reads the mails there gives it up, unasked.
 */
function canStandBehind(email: string) {
  const user = userByEmail(email)
  const client = user && db.Clients.findOne({ userId: user._id })
  return client ? isUnknown(client) : mayBeAnybody(user?._id)
}
export const canBeInvited = (email: string) => isFreeEmail(email) || canStandBehind(email)
export const checkInvitedEmail = (email: string) => void (canStandBehind(email) || checkNewEmail(email))

/** Wherever the address of somebody stands. Whoever has none is written to nowhere. */
export function writeEmail(userId: string, email: string) {
  db.Users.change(userId, user => (user.email = email))
  for (const { _id } of db.Clients.find({ userId }))
    db.Clients.change(_id, ({ personalData }) => (personalData.email = email))
  for (const { _id } of db.Professionals.find({ userId }))
    db.Professionals.change(_id, own => (own.personalData = { ...own.personalData, email }))
}

let endRegistration = (_user: User) => false
/** Handed down by who knows what a trainer has: ends a registration that was never finished, and tells whether it was one. */
export const useUnfinished = (end: typeof endRegistration) => void (endRegistration = end)

/**
 * Belongs inside the transaction in which somebody has shown by a mail that the address is theirs. An account that nobody
 * has confirmed may still be somebody's, and hold what a team has written: all of it stays but the way in by this address.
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

/** Whoever comes by a link of a mail can sign up, as far as its reader was asked whether another account loses the address. */
export const canSignUp = (email: string, proof: string) =>
  isFreeEmail(email) || (canBeginAnew(email) && isNewStart(proof, email))

/** The account of somebody who chooses a password by a link of a mail, and has the address from then on. */
export const createInvited = (email: string, profile?: User['profile']) =>
  canStandBehind(email)
    ? insertUser(email, 'client', { profile, behind: true })
    : createAccount(email, undefined, 'client', profile)

/** Whether somebody has confirmed the address for the account behind which this one stood: no link opens it any more. */
export const isLeftBehind = (userId = '') => {
  const { behind, email = '' } = db.Users.findOne(userId) ?? {}
  return !!behind && !canBeginAnew(email) && !isFreeEmail(email)
}

/** An account has lost its address to the owner of that, and a team knows another one: nobody has shown yet that it is right. */
export function giveEmail(userId: string, email: string) {
  const behind = canStandBehind(email)
  if (!behind) claimEmail(email)
  endPasswordLinks(userId)
  writeEmail(userId, normalEmail(email))
  db.Users.change(userId, user => {
    if (behind) user.behind = true
    else delete user.behind
  })
}

/** What the reader of an invitation has to know. `userId` is the account that it is for, if there is one. */
export const endedBy = (email: string, userId?: string) =>
  userByEmail(email)?._id !== userId && canBeginAnew(email) ? written('accounts.ended') : undefined
