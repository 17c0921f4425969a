import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

/** A text that `hashPassword` has made, so that no bare password can be stored by mistake. */
export type PasswordHash = string & { readonly __hashed: true }

const derive = promisify<string, Buffer, number, { N: number; r: number; p: number }, Buffer>(scrypt)
const keyFrom = (password: string, salt: Buffer) =>
  inTurn(() => derive(password.normalize('NFKC'), salt, 32, { N: 2 ** 14, r: 8, p: 5 }))

/** Each keeps one of four threads busy, and every file that is read needs one as well. */
const MOST_AT_ONCE = 2
const waiting: (() => void)[] = []
let running = 0

async function inTurn<T>(work: () => Promise<T>) {
  if (running < MOST_AT_ONCE) running++
  else await new Promise<void>(begin => waiting.push(begin))
  try {
    return await work()
  } finally {
    const next = waiting.shift()
    if (next) next()
    else running--
  }
}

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
