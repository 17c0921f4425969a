import type { User } from '@/both/contract/core'
import { db } from '../../store/store'
import { dropWaiting } from '../../mails/outbox'
import { mayBeAnybody } from '../../mails/reader'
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
import { isNewStart, isProof } from './proofs'

/** Gives what deletes all that somebody has, if it is nothing but the answers of a sign-up. */
type Deletion = (user: User) => (() => void) | undefined
let deletionOf: Deletion = () => undefined
/** Other areas keep what people have, and know how it is deleted. */
export const canBeUnused = (deletion: Deletion) => void (deletionOf = deletion)

/**
 * Anybody can have registered with this address. Where nobody has confirmed or used the account since, this gives what
 * deletes it: for whoever reads what is sent there.
 */
export function unusedAccount(email: string) {
  const user = userByEmail(email)
  return user && mayBeAnybody(user._id) ? deletionOf(user) : undefined
}

/** For somebody who shows by a mail that the address is theirs, before it becomes the account's. */
export const checkWantedEmail = (email: string) => void (unusedAccount(email) ?? checkNewEmail(email))

/** For somebody who signs up: whoever then brings the proof of a mail has the address, whoever was there before. */
export const checkOwnEmail = (email: string) => void (canBeginAnew(email) || checkNewEmail(email))

/** Belongs inside the transaction in which somebody has shown by a mail that the address is theirs. */
export function takeEmail(email: string) {
  unusedAccount(email)?.()
  claimEmail(email)
}

/** Wherever the address of somebody stands. Whoever has none is written to nowhere. */
export function writeEmail(userId: string, email: string) {
  db.Users.change(userId, user => (user.email = email))
  for (const { _id } of db.Clients.find({ userId }))
    db.Clients.change(_id, ({ personalData }) => (personalData.email = email))
  for (const { _id } of db.Professionals.find({ userId }))
    db.Professionals.change(_id, own => (own.personalData = { ...own.personalData, email }))
}

/** Nobody has confirmed the account, but somebody may use it: all of it stays but the way in by this address. */
function loseEmail({ _id, email }: User) {
  endPasswordLinks(_id)
  dropWaiting(email)
  writeEmail(_id, '')
}

/** Nobody has shown yet that an account with this address is theirs, whoever has made it. */
export const canBeginAnew = (email: string) => !!userByEmail(email)?.unconfirmed

/** Frees the address for whoever comes by a link of a mail, as far as its reader was asked. */
export function makeWay(email: string, proof: string) {
  if (isProof(proof, email)) unusedAccount(email)?.()
  const user = userByEmail(email)
  if (user?.unconfirmed && isNewStart(proof, email)) loseEmail(user)
}

/** One can, beside those who were invited by somebody who may be anybody, too. */
const canStandBehind = (email: string) =>
  !!unusedAccount(email) && !db.Users.findOne({ email: normalEmail(email), behind: true, byVisitor: null })

/** A visitor must not keep others from being invited, and nobody who invites learns of the visitor's account. */
export const canBeInvited = (email: string) => isFreeEmail(email) || canStandBehind(email)

/** The account of somebody who chooses a password by a link of a mail, and has the address from then on. */
export const createInvited = (email: string, profile?: User['profile']) =>
  canStandBehind(email)
    ? insertUser(email, 'client', { profile, behind: true })
    : createAccount(email, undefined, 'client', profile)

/** What the reader of an invitation has to know. `userId` is the account that it is for, if there is one. */
export const endedBy = (email: string, userId?: string) =>
  userByEmail(email)?._id !== userId && unusedAccount(email) ? written('accounts.ended') : undefined
