import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

/** A text that `hashPassword` has made, so that no bare password can be stored by mistake. */
export type PasswordHash = string & { readonly __hashed: true }

const derive = promisify<string, Buffer, number, { N: number; r: number; p: number }, Buffer>(scrypt)
const keyFrom = (password: string, salt: Buffer) =>
  derive(password.normalize('NFKC'), salt, 32, { N: 2 ** 14, r: 8, p: 5 })

export async function hashPassword(password: string) {
  const salt = randomBytes(16)
  const key = await keyFrom(password, salt)
  return `${salt.toString('base64url')}.${key.toString('base64url')}` as PasswordHash
}

const nobodys = `${randomBytes(16).toString('base64url')}.${randomBytes(32).toString('base64url')}`

/** Takes as long without a hash as with one, so that its time does not tell who has an account. */
export async function isPassword(password: string, hash: string = nobodys) {
  const [salt, key] = hash.split('.').map(part => Buffer.from(part, 'base64url'))
  return timingSafeEqual(await keyFrom(password, salt!), key!)
}
