import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { createFairQueue } from '../../work/fairQueue'

/** The result of `hashPassword`. It has a type of its own, so that no plain password can be stored by mistake. */
export type PasswordHash = string & { readonly __hashed: true }

const derive = promisify<string, Buffer, number, { N: number; r: number; p: number }, Buffer>(scrypt)
const keyFrom = (password: string, salt: Buffer) =>
  derive(password.normalize('NFKC'), salt, 32, { N: 2 ** 14, r: 8, p: 5 })

/**
 * Calculates at most two hashes at the same time. Each hash occupies one of Node's four threads, and these threads also
 * read files.
 */
const queue = createFairQueue(2)

/**
 * Returns a hash with a new salt. Requests from different networks take turns. `network` is empty if the server itself
 * needs the hash.
 */
export async function hashPassword(password: string, network = '') {
  const salt = randomBytes(16)
  const key = await queue({ requester: network }, () => keyFrom(password, salt))
  return `${salt.toString('base64url')}.${key.toString('base64url')}` as PasswordHash
}

const UNKNOWN_HASH = `${randomBytes(16).toString('base64url')}.${randomBytes(32).toString('base64url')}`

/**
 * Whether the password fits the hash. Without a hash, returns false after the same time, so that the response time does
 * not reveal who has an account.
 */
export async function isPassword(password: string, hash: string = UNKNOWN_HASH, network = '') {
  const [salt, key] = hash.split('.').map(part => Buffer.from(part, 'base64url'))
  // Checking a password is urgent, so that users can sign in while many others sign up.
  const derivedKey = await queue({ requester: network, isUrgent: true }, () => keyFrom(password, salt!))
  return timingSafeEqual(derivedKey, key!)
}
