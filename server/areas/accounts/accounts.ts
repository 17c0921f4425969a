import { isEmail } from '@/both/accountRules'
import type { Role, User } from '@/both/contract/core'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { checkInTurn, countAttempt, countFor, isUnconfirmed } from '../../connection/attempts'
import type { Line } from '../../connection/caller'
import { presentCauser } from '../../connection/causer'
import { refuse } from '../../connection/refuse'
import { hasLeftTeam, hashOf, issueToken, revokeTokens, userOfToken } from '../../connection/signIns'
import { dropWaiting } from '../../mails/outbox'
import { db } from '../../store/store'
import { isPassword, type PasswordHash } from './passwords'

export const methods = defineMethods({
  async signIn({ connection }, email, password) {
    const ownerOf = await checkPassword(connection, normalEmail(email), userByEmail(email), password)
    return () => {
      const { _id: userId } = ownerOf()
      if (hasLeftTeam(userId)) refuse('leftTeam', 'Ya no tienes acceso a este equipo.')
      const token = issueToken(userId)
      connection.enter(userId, hashOf(token))
      return { userId, token }
    }
  },
  resumeSignIn({ connection }, token) {
    const userId =
      userOfToken(token) ?? refuse('signedOut', 'Tu sesión ha terminado. Vuelve a iniciar sesión.')
    countFor(userId, 'opening')
    db.Tokens.change(hashOf(token), signIn => (signIn.usedAt = now()))
    connection.enter(userId, hashOf(token))
    return { userId, token }
  },
  signOut({ connection }, token) {
    const tokenId = token ? hashOf(token) : connection.tokenId
    if (tokenId === connection.tokenId) connection.leave()
    if (tokenId) db.Tokens.remove(tokenId)
  },
})

export const normalEmail = (email: string) => email.normalize('NFKC').trim().toLowerCase()

export function userByEmail(typed: string) {
  const email = normalEmail(typed)
  // Those who have lost theirs to its owner have none in common.
  return email ? db.Users.findOne({ email, behind: null }) : undefined
}
/** Who has left a team can begin anew, there or elsewhere, with the address of old. */
export const isFreeEmail = (email: string) => {
  const user = userByEmail(email)
  return !user || hasLeftTeam(user._id)
}
/** For whoever gets an account or an invitation. */
export const checkNewEmail = (email: string) => {
  if (!isEmail(normalEmail(email))) refuse('badEmail', 'Escribe un correo electrónico válido.')
  if (!isFreeEmail(email)) refuse('emailTaken', 'Ya existe una cuenta con este correo electrónico.')
}
/** Belongs inside the transaction that gives the address to an account. */
export const claimEmail = (email: string) => {
  checkNewEmail(email)
  const former = userByEmail(email)
  if (former) removeAccount(former._id)
}

const storedHash = (userId: string) => db.Passwords.findOne(userId)?.hash
export const hasPassword = (userId: string) => !!storedHash(userId)

/**
 * Resolves, once all waiting is over, to what gives the account that the password opens, or refuses. `name` is what the
 * guesses are counted by, also where there is no such account.
 */
export async function checkPassword(line: Line, name: string, user: User | undefined, password: string) {
  const succeed = countAttempt(line.network, name)
  const hash = user && storedHash(user._id)
  const isRight = await checkInTurn(line, () => isPassword(password, hash, line.network))
  return () => {
    // Whoever has changed the password meanwhile wants the old one to open nothing.
    if (!user || !isRight || storedHash(user._id) !== hash)
      return refuse('wrongSignIn', 'El correo electrónico o la contraseña no son correctos.')
    succeed()
    return user
  }
}

/** Nobody wants another address any more. */
export function forgetChange(user: User) {
  delete user.newEmail
  delete user.newEmailAt
}

/** Whoever has got into the account is out, gets no notifications of it, and no address that they have asked for. */
export function shutOut(userId: string) {
  revokeTokens(userId)
  endPasswordLinks(userId)
  db.Passwords.remove(userId)
  db.Users.change(userId, user => {
    forgetChange(user)
    delete user.playerId
  })
}

/** Nobody can sign in with it any more, and its address is free. */
export function removeAccount(userId: string) {
  shutOut(userId)
  dropWaiting(db.Users.findOne(userId)?.email ?? '')
  db.Users.remove(userId)
}

/**
 * Belongs inside the transaction that also writes the person's own document. Gives the user's id. Without a
 * password nobody can sign in, until the owner has chosen one by a link. Until a link that was sent to the address is
 * opened, nothing else is: see `confirmAddress`.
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
  const causer = presentCauser()
  return db.Users.insert({
    ...{ email: normalEmail(email), roles: [role], profile, unconfirmed: true },
    // Nobody has read a mail who chooses the password here, signed in elsewhere or not, and whoever has confirmed no
    // address is as good as a visitor: its real owner can begin anew.
    ...(causer && (hasPassword || isUnconfirmed(causer.userId)) && { byVisitor: true }),
    ...(behind && { behind }),
  })
}

export function setPassword(userId: string, hash: PasswordHash) {
  endPasswordLinks(userId)
  db.Passwords.remove(userId)
  db.Passwords.insert({ _id: userId, hash })
}

/** They were sent to an address, or for a password, that is no longer the account's. */
export function endPasswordLinks(userId: string) {
  for (const { _id } of db.PasswordLinks.find({ userId })) db.PasswordLinks.remove(_id)
}
