import type { User } from '@/both/contract/core'
import { db } from '../../store/store'
import { mayBeAnybody } from '../../mails/reader'
import { written } from '../../texts'
import {
  checkNewEmail,
  claimEmail,
  createAccount,
  insertUser,
  isFreeEmail,
  normalEmail,
  userByEmail,
} from './accounts'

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

/** Belongs inside the transaction in which somebody has shown by a mail that the address is theirs. */
export function takeEmail(email: string) {
  unusedAccount(email)?.()
  claimEmail(email)
}

/** One can, beside those who were invited by somebody who may be anybody, too. */
const canStandBehind = (email: string) =>
  !!unusedAccount(email) && !db.Users.findOne({ email: normalEmail(email), behind: true, byVisitor: null })

/** A visitor must not keep others from being invited, and nobody who invites learns of the visitor's account. */
export const canBeInvited = (email: string) => isFreeEmail(email) || canStandBehind(email)

/** The account of somebody who chooses a password by a link of a mail, and has the address from then on. */
export const createInvited = (email: string, profile?: User['profile']) =>
  canStandBehind(email)
    ? insertUser(email, 'client', profile, true)
    : createAccount(email, undefined, 'client', profile)

/** What the reader of an invitation has to know. `userId` is the account that it is for, if there is one. */
export const endedBy = (email: string, userId?: string) =>
  userByEmail(email)?._id !== userId && unusedAccount(email) ? written('accounts.ended') : undefined
