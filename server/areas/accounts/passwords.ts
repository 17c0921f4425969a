import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { turnsFor } from '../../work/inTurn'

/** A text that `hashPassword` has made, so that no bare password can be stored by mistake. */
export type PasswordHash = string & { readonly __hashed: true }

const derive = promisify<string, Buffer, number, { N: number; r: number; p: number }, Buffer>(scrypt)
const keyFrom = (password: string, salt: Buffer) =>
  derive(password.normalize('NFKC'), salt, 32, { N: 2 ** 14, r: 8, p: 5 })

/** Each keeps one of four threads busy, and every file that is read needs one as well. */
const inTurn = turnsFor(2)

/** The server's own come from no network. */
export async function hashPassword(password: string, network = '') {
  const salt = randomBytes(16)
  const key = await inTurn({ whose: network }, () => keyFrom(password, salt))
  return `${salt.toString('base64url')}.${key.toString('base64url')}` as PasswordHash
}

const nobodys = `${randomBytes(16).toString('base64url')}.${randomBytes(32).toString('base64url')}`

/** Takes as long without a hash as with one, so that its time does not tell who has an account. */
export async function isPassword(password: string, hash: string = nobodys, network = '') {
  const [salt, key] = hash.split('.').map(part => Buffer.from(part, 'base64url'))
  // However many sign up, whoever has an account gets in.
  const found = await inTurn({ whose: network, isUrgent: true }, () => keyFrom(password, salt!))
  return timingSafeEqual(found, key!)
}
