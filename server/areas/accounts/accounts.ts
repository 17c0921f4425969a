/**
 * Accounts: signing in, checking passwords, and creating and deleting accounts. An account is unconfirmed until its
 * user has opened a link that was sent to its email. If several people want the same email, `emailOwnership.ts` decides
 * who gets it.
 */
import { isEmail } from '@/both/accountRules'
import type { Role, User } from '@/both/contract/core'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { checkPasswordInTurn, countAttempt, countFor, isUnconfirmed } from '../../connection/attempts'
import type { PageConnection } from '../../rights/caller'
import { currentCaller } from '../../rights/currentCaller'
import { refuse } from '../../rights/refuse'
import { endSignIn, hasLeftTeam, hashOf, issueToken, revokeTokens, userOfToken } from '../../rights/signIns'
import { deleteWaitingMails } from '../../mails/outbox'
import { db } from '../../store/store'
import { isPassword, type PasswordHash } from './passwords'

export const methods = defineMethods({
  async signIn({ connection }, email, password) {
    const ownerOf = await checkPassword(connection, normalEmail(email), userByEmail(email), password)
    return () => {
      const { _id: userId } = ownerOf()
      if (hasLeftTeam(userId)) refuse('leftTeam')
      const token = issueToken(userId)
      connection.signIn(userId, hashOf(token))
      return { userId, token }
    }
  },
  resumeSignIn({ connection }, token) {
    const userId = userOfToken(token) ?? refuse('signedOut')
    countFor(userId, 'pageLoads')
    db.Tokens.change(hashOf(token), signIn => (signIn.usedAt = now()))
    connection.signIn(userId, hashOf(token))
    return { userId, token }
  },
  signOut({ connection }, token) {
    const tokenId = token ? hashOf(token) : connection.tokenId
    if (tokenId === connection.tokenId) connection.signOut()
    endSignIn(tokenId)
  },
})

export const normalEmail = (email: string) => email.normalize('NFKC').trim().toLowerCase()

export function userByEmail(typed: string) {
  const email = normalEmail(typed)
  // An account that was created with another person's email loses it when that person signs up. Its `email` is then
  // empty, and a search for an empty email must not find it.
  return email ? db.Users.findOne({ email, behind: null }) : undefined
}
/**
 * True if no account uses the email. Also true for the email of a former team member, so that this person can sign up
 * again.
 */
export const isFreeEmail = (email: string) => {
  const user = userByEmail(email)
  return !user || hasLeftTeam(user._id)
}
/** Refuses an email that is invalid or taken. Use it for new accounts and invitations. */
export const checkNewEmail = (email: string) => {
  if (!isEmail(normalEmail(email))) refuse('badEmail')
  if (!isFreeEmail(email)) refuse('emailTaken')
}
/**
 * Makes an email available for another account: refuses the email if it is taken, and deletes the account of a former
 * team member who had it. Call it inside the transaction that gives the email to the other account.
 */
export const claimEmail = (email: string) => {
  checkNewEmail(email)
  const former = userByEmail(email)
  if (former) removeAccount(former._id)
}

const storedHash = (userId: string) => db.Passwords.findOne(userId)?.hash
export const hasPassword = (userId: string) => !!storedHash(userId)

/**
 * Checks a password. The promise resolves to a function that returns the user, or throws if the password is wrong. Call
 * that function inside a transaction. Wrong guesses are counted for `name`, even if no account has this name.
 */
export async function checkPassword(
  line: PageConnection,
  name: string,
  user: User | undefined,
  password: string,
) {
  const succeed = countAttempt(line.network, name)
  const hash = user && storedHash(user._id)
  const isRight = await checkPasswordInTurn(line, () => isPassword(password, hash, line.network))
  return () => {
    // If the password was changed during the check, the old password must not work any more.
    if (!user || !isRight || storedHash(user._id) !== hash) return refuse('wrongSignIn')
    succeed()
    return user
  }
}

/** Cancels a requested change of email that is not confirmed yet. */
export function clearPendingEmail(user: User) {
  delete user.newEmail
  delete user.newEmailAt
}

/**
 * Locks all users out of the account, including an intruder: ends all sign-ins and links, and deletes the password, a
 * requested change of email, and the device that gets notifications.
 */
export function revokeAccess(userId: string) {
  revokeTokens(userId)
  endPasswordLinks(userId)
  db.Passwords.remove(userId)
  db.Users.change(userId, user => {
    clearPendingEmail(user)
    delete user.playerId
  })
}

/** Deletes the account. Its email can be used again. */
export function removeAccount(userId: string) {
  revokeAccess(userId)
  deleteWaitingMails(db.Users.findOne(userId)?.email ?? '')
  db.Users.remove(userId)
}

/**
 * Creates an account and returns the user's id. Call it inside the transaction that also writes the document of the
 * client or trainer. Without a password, the user has to choose one by a mailed link. The account is unconfirmed until
 * the user opens a link that was sent to the email (see `confirmAddress`). Before that, no other mails are sent there.
 */
export function createAccount(
  email: string,
  hash: PasswordHash | undefined,
  role: Role,
  profile: User['profile'] = {},
) {
  claimEmail(email)
  const userId = insertUser(email, role, { profile, hasPassword: !!hash })
  if (hash) setPassword(userId, hash)
  return userId
}

interface NewUser extends Pick<User, 'profile' | 'behind'> {
  hasPassword?: boolean
}

export function insertUser(email: string, role: Role, { profile, hasPassword, behind }: NewUser) {
  const causer = currentCaller()
  return db.Users.insert({
    email: normalEmail(email),
    roles: [role],
    profile,
    unconfirmed: true,
    // `byVisitor`: a stranger may have created the account with another person's email. The real owner of the email can
    // still sign up.
    ...(causer && (hasPassword || isUnconfirmed(causer.userId)) && { byVisitor: true }),
    ...(behind && { behind }),
  })
}

export function setPassword(userId: string, hash: PasswordHash) {
  endPasswordLinks(userId)
  db.Passwords.remove(userId)
  db.Passwords.insert({ _id: userId, hash })
}

/** Deletes all links for a new password. Call it when the email or the password of an account changes. */
export function endPasswordLinks(userId: string) {
  for (const { _id } of db.PasswordLinks.find({ userId })) db.PasswordLinks.remove(_id)
}
