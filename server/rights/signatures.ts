import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { db, transaction } from '../store/store'

const KEY = 'seals'

const newKey = () => {
  const value = randomBytes(32).toString('base64url')
  transaction(() => db.Secrets.insert({ _id: KEY, value }))
  return value
}

/**
 * Signs values for a link that leaves the server, such as a link in a mail. The server can check the signature later
 * without having stored anything about the link.
 */
export const sign = (...what: unknown[]) =>
  createHmac('sha256', db.Secrets.findOne(KEY)?.value ?? newKey())
    .update(JSON.stringify(what))
    .digest('base64url')

export function isSignedBy(seal: string, ...what: unknown[]) {
  const [given, real] = [Buffer.from(seal), Buffer.from(sign(...what))]
  return given.length === real.length && timingSafeEqual(given, real)
}
