import { isIPv6 } from 'node:net'

/** Returns the eight groups of an IPv6 address, with the zeros for which "::" stands. */
const groupsOf = (address: string) => {
  const [start = [], end] = address.split('::').map(part => part.split(':').filter(Boolean))
  const missing = end ? 8 - start.length - end.length : 0
  return [...start, ...Array<string>(missing).fill('0'), ...(end ?? [])]
}

/**
 * Returns the network under which calls are counted: the address itself or, for IPv6, its /64 range. A household gets a
 * whole range, and its devices change their addresses within that range at any time.
 */
export function networkOf({ remoteAddress: address = '' }: { remoteAddress?: string }) {
  const [, mapped] = /^::ffff:([\d.]+)$/i.exec(address) ?? []
  if (mapped) return mapped
  if (!isIPv6(address)) return address
  const network = groupsOf(address.split('%')[0]!).slice(0, 4)
  return `${network.map(group => parseInt(group, 16).toString(16)).join(':')}::/64`
}
