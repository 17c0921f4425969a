import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { createFairQueue } from '../../work/fairQueue'

/** The result of `hashPassword`. It has a type of its own, so that no plain password can be stored by mistake. */
export type PasswordHash = string & { readonly __hashed: true }

const derive = promisify<string, Buffer, number, { N: number; r: number; p: number }, Buffer>(scrypt)
const keyFrom = (password: string, salt: Buffer) =>
  derive(password.normalize('NFKC'), salt, 32, { N: 2 ** 14, r: 8, p: 5 })

/** Two at once: each keeps one of Node's four threads busy, and every file that is read needs one, too. */
const queue = createFairQueue(2)

/** Networks take turns. Hashes that the server makes for itself have no network. */
export async function hashPassword(password: string, network = '') {
  const salt = randomBytes(16)
  const key = await queue({ requester: network }, () => keyFrom(password, salt))
  return `${salt.toString('base64url')}.${key.toString('base64url')}` as PasswordHash
}

const nobodys = `${randomBytes(16).toString('base64url')}.${randomBytes(32).toString('base64url')}`

/** Without a hash, it takes just as long and returns false. So the time does not reveal who has an account. */
export async function isPassword(password: string, hash: string = nobodys, network = '') {
  const [salt, key] = hash.split('.').map(part => Buffer.from(part, 'base64url'))
  // Urgent: even if many people sign up at once, those with an account can sign in.
  const found = await queue({ requester: network, isUrgent: true }, () => keyFrom(password, salt!))
  return timingSafeEqual(found, key!)
}
