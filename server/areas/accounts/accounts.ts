import { createHash, randomBytes } from 'node:crypto'
import type { Role, User } from '@/both/contract/core'
import { now } from '../../clock'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { db, transaction } from '../../store/store'
import { countAttempt, forgetAttempts } from './attempts'
import { isPassword, type PasswordHash } from './passwords'

export const methods = defineMethods({
  async signIn({ connection }, email, password) {
    const attempt = `${normalEmail(email)} ${connection.address}`
    countAttempt(attempt)
    const user = userByEmail(email)
    const stored = user && db.Passwords.findOne(user._id)
    const isRight = await isPassword(password, stored?.hash)
    if (!user || !isRight)
      return refuse('wrongSignIn', 'El correo electrónico o la contraseña no son correctos.')
    forgetAttempts(attempt)
    return () => {
      const token = issueToken(user._id)
      connection.enter(user._id, hashOf(token))
      return { userId: user._id, token }
    }
  },
  resumeSignIn({ connection }, token) {
    const userId =
      userOfToken(token) ?? refuse('signedOut', 'Tu sesión ha terminado. Vuelve a iniciar sesión.')
    connection.enter(userId, hashOf(token))
    return { userId, token }
  },
  signOut({ connection }) {
    const { tokenId } = connection
    connection.leave()
    if (tokenId) db.Tokens.remove(tokenId)
  },
})

export const normalEmail = (email: string) => email.normalize('NFKC').trim().toLowerCase()
export const hashOf = (token: string) => createHash('sha256').update(token).digest('base64url')

export const userByEmail = (email: string) => db.Users.findOne({ email: normalEmail(email) })
export const refuseTakenEmail = (email: string) => {
  if (userByEmail(email)) refuse('emailTaken', 'Ya existe una cuenta con este correo electrónico.')
}

export const userOfToken = (token: string) => db.Tokens.findOne(hashOf(token))?.userId

/** A new sign-in, which holds until somebody revokes it. */
export function issueToken(userId: string) {
  const token = randomBytes(32).toString('base64url')
  transaction(() => db.Tokens.insert({ _id: hashOf(token), userId, createdAt: now() }))
  return token
}

/** Ends the sign-ins of an account everywhere, but for the one that is to stay. */
export function revokeTokens(userId: string, exceptTokenId?: string) {
  for (const { _id } of db.Tokens.find({ userId })) if (_id !== exceptTokenId) db.Tokens.remove(_id)
}

/**
 * Belongs inside the transaction that also writes the person's own document. Gives the user's id. Without a
 * password nobody can sign in, until the owner has chosen one by a link.
 */
export function createAccount(
  email: string,
  hash: PasswordHash | undefined,
  role: Role,
  profile: User['profile'] = {},
) {
  refuseTakenEmail(email)
  const userId = db.Users.insert({ email: normalEmail(email), roles: [role], profile })
  if (hash) setPassword(userId, hash)
  return userId
}

export function setPassword(userId: string, hash: PasswordHash) {
  db.Passwords.remove(userId)
  db.Passwords.insert({ _id: userId, hash })
}
