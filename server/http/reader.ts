import type { IncomingMessage, ServerResponse } from 'node:http'
import { Caller } from '../rights/caller'
import { networkOf } from '../connection/networks'
import { isSignedBy, sign } from '../rights/signatures'
import { LONGEST_PAUSE, userOfToken } from '../rights/signIns'
import { now } from '../time/clock'

const COOKIE = 'reader'

export const tokenOf = ({ headers }: IncomingMessage) =>
  /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1]

/**
 * Stores the sign-in of a page in a cookie. When browsers load pictures and recordings, the cookie is the only sign-in
 * that they send.
 */
export function setFileCookie(request: IncomingMessage, response: ServerResponse) {
  const token = tokenOf(request)
  const isKnown = !!token && !!userOfToken(token)
  const isSecure = request.headers.origin?.startsWith('https:')
  const parts = [
    `${COOKIE}=${isKnown ? token : ''}`,
    `Max-Age=${isKnown ? LONGEST_PAUSE / 1000 : 0}`,
    ...['Path=/cdn/storage', 'HttpOnly', 'SameSite=Lax'],
    ...(isSecure ? ['Secure'] : []),
  ]
  response.writeHead(204, { 'Set-Cookie': parts.join('; '), 'Cache-Control': 'no-store' }).end()
}

/** Returns the user who requests a file, as a caller. The sign-in comes from the header or from the cookie. */
export function readerOf(request: IncomingMessage) {
  const { headers, socket } = request
  const cookie = new RegExp(`(?:^|; )${COOKIE}=([\\w-]+)`).exec(headers.cookie ?? '')?.[1]
  const token = tokenOf(request) ?? cookie
  const nothing = () => undefined
  const userId = token && userOfToken(token)
  return new Caller({ userId, network: networkOf(socket), signIn: nothing, signOut: nothing })
}

const HOUR = 3_600_000

/**
 * Returns a key that opens one file for an hour without a sign-in. Needed where the cookie of `setFileCookie` is
 * missing: if a phone opens the file in another browser, or if the business has its own domain.
 */
export function createFileKey(fileId: string) {
  const until = String(now().getTime() + HOUR)
  return `${until}.${sign('file', fileId, until)}`
}

export function isFileKey(fileId: string, key: string | null) {
  const [until = '', seal = ''] = key?.split('.') ?? []
  return Number(until) > now().getTime() && isSignedBy(seal, 'file', fileId, until)
}
