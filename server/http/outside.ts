/**
 * Calls addresses that users have typed, such as the address of their online shop. Users must not be able to reach the
 * server's own network in this way, so only public addresses are allowed.
 */
import { lookup as lookUp } from 'node:dns'
import { request } from 'node:https'
import { BlockList, isIP, type LookupFunction } from 'node:net'

/** IPv4 ranges that are not public: this machine, local networks and reserved addresses. */
const INNER = new BlockList()
for (const range of `0.0.0.0/8 10.0.0.0/8 100.64.0.0/10 127.0.0.0/8 169.254.0.0/16 172.16.0.0/12 192.0.0.0/24
192.0.2.0/24 192.168.0.0/16 198.18.0.0/15 198.51.100.0/24 203.0.113.0/24 224.0.0.0/4 240.0.0.0/4`.split(
  /\s+/,
)) {
  const [network, bits] = range.split('/') as [string, string]
  INNER.addSubnet(network, Number(bits), 'ipv4')
}
/** The only public range of IPv6. */
const PUBLIC_6 = new BlockList()
PUBLIC_6.addSubnet('2000::', 3, 'ipv6')
/** Parts of the public IPv6 range that lead to IPv4 addresses, or are reserved. */
const TUNNELS = new BlockList()
for (const [network, bits] of [
  ['2001::', 23],
  ['2001:db8::', 32],
  ['2002::', 16],
] as const)
  TUNNELS.addSubnet(network, bits, 'ipv6')

export const isPublic = (address: string) => {
  if (isIP(address) === 4) return !INNER.check(address, 'ipv4')
  return isIP(address) === 6 && PUBLIC_6.check(address, 'ipv6') && !TUNNELS.check(address, 'ipv6')
}

const notPublic = (host: string) => new Error(`${host} is not a public host`)

/**
 * Resolves a host name, and fails unless all its addresses are public. The connection itself uses this function,
 * because the host name could resolve to another address after a separate check.
 */
const lookupPublic: LookupFunction = (host, options, done) =>
  lookUp(host, { ...options, all: true }, (error, found) => {
    if (error) return done(error, '')
    if (!found.length || !found.every(({ address }) => isPublic(address))) return done(notPublic(host), '')
    if (options.all) return done(null, found)
    done(null, found[0]!.address, found[0]!.family)
  })

/** The longest time for a request to an outside address, in ms. */
const LONGEST = 15_000

/**
 * Calls an address that a user has typed, and returns the HTTP status. Only https and public hosts are allowed, and
 * redirects are not followed. Sends a POST request if there is `content`.
 */
export async function callOutside(typed: string, headers: Record<string, string>, content?: object) {
  const address = new URL(typed)
  const host = address.hostname.replace(/^\[|\]$/g, '')
  if (address.protocol !== 'https:') throw new Error('Only https addresses are allowed')
  // `lookup` is not called for a host that is an IP address, so the address is checked here.
  if (isIP(host) && !isPublic(host)) throw notPublic(host)
  const body = content ? JSON.stringify(content) : ''
  return new Promise<number>((resolve, reject) => {
    const call = request(address, {
      method: content ? 'POST' : 'GET',
      lookup: lookupPublic,
      signal: AbortSignal.timeout(LONGEST),
      headers: {
        ...headers,
        ...(content && { 'Content-Type': 'application/json', 'Content-Length': Buffer.byteLength(body) }),
      },
    })
    call.on('error', reject)
    call.on('response', response => {
      response.destroy()
      resolve(response.statusCode ?? 0)
    })
    call.end(body)
  })
}
