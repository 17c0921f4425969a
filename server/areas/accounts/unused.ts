import type { User } from '@/both/contract/core'
import { mayBeAnybody } from '../../mails/reader'
import { checkNewEmail, userByEmail } from './accounts'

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
