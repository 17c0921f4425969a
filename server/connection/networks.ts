import { isIPv6 } from 'node:net'

/** The eight groups of an address, with what "::" and an IPv4 end stand for. */
const groupsOf = (address: string) => {
  const [start = [], end] = address.split('::').map(part => part.split(':').filter(Boolean))
  const missing = end ? 8 - start.length - end.length : 0
  return [...start, ...Array<string>(missing).fill('0'), ...(end ?? [])]
}

/**
 * What counts as one when somebody has to wait: a household gets a whole range of IPv6 addresses, and its devices
 * change among them as they like.
 */
export function networkOf({ remoteAddress: address = '' }: { remoteAddress?: string }) {
  const [, mapped] = /^::ffff:([\d.]+)$/i.exec(address) ?? []
  if (mapped) return mapped
  if (!isIPv6(address)) return address
  const network = groupsOf(address.split('%')[0]!).slice(0, 4)
  return `${network.map(group => parseInt(group, 16).toString(16)).join(':')}::/64`
}
