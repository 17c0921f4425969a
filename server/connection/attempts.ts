import { LIMITS, type Limit } from '@/both/contract/define'
import { db } from '../store/store'
import { now } from '../time/clock'
import type { Caller, Line } from './caller'
import { refuseUntil } from './refuse'

const SECOND = 1000
const MINUTE = 60 * SECOND
const MOST_REMEMBERED = 10_000

interface Patience {
  /** So many failures cost nothing; each further one makes the next attempt wait, twice as long every time. */
  free: number
  longestWait: number
  /** After this time one failure less counts. */
  forgiveness: number
}
const WITH_ACCOUNT: Patience = { free: 5, longestWait: 15 * MINUTE, forgiveness: 60 * MINUTE }
/** Whoever tries one account after the other. A whole gym may share an address, so it gets more and waits less. */
const WITH_ADDRESS: Patience = { free: 50, longestWait: MINUTE, forgiveness: MINUTE }

const failures = new Map<string, { count: number; at: number }>()

const waitAfter = (count: number, { free, longestWait }: Patience) =>
  count > free ? Math.min(SECOND * 2 ** (count - free - 1), longestWait) : 0

function refuseTooEarly(key: string, patience: Patience) {
  const { count, at } = failures.get(key) ?? { count: 0, at: 0 }
  const wait = waitAfter(count, patience)
  if (wait) refuseUntil(at + wait)
}

function countFailure(key: string, { forgiveness }: Patience) {
  const time = now().getTime()
  const { count, at } = failures.get(key) ?? { count: 0, at: time }
  const left = Math.max(0, count - Math.max(0, time - at) / forgiveness)
  failures.delete(key)
  failures.set(key, { count: left + 1, at: time })
  if (failures.size > MOST_REMEMBERED) failures.delete(failures.keys().next().value!)
}

/**
 * Counts an attempt as a failure before its outcome is known, so that many at once do not slip through. Whoever
 * succeeds calls the function that this gives: what the same person has mistyped before is no attack, either.
 */
export function countAttempt(address: string, account: string) {
  const ofAccount = `${account} ${address}`
  refuseTooEarly(ofAccount, WITH_ACCOUNT)
  refuseTooEarly(address, WITH_ADDRESS)
  countFailure(ofAccount, WITH_ACCOUNT)
  countFailure(address, WITH_ADDRESS)
  return () => {
    const mistyped = failures.get(ofAccount)?.count ?? 0
    failures.delete(ofAccount)
    const others = failures.get(address)
    if (others) others.count = Math.max(0, others.count - mistyped)
  }
}

/** For each account or address and limit, the moment from which it can call again as often as at first. */
const restedAt = new Map<string, number>()

/** Anybody can make accounts without end, until their addresses have to be real. */
export const isUnconfirmed = (userId?: string) => !userId || !!db.Users.findOne(userId)?.unconfirmed

/** Whose address is confirmed shares no limit with others, all else of a network has one together. */
export const countedAs = ({ userId, network }: Pick<Line, 'userId' | 'network'>) =>
  isUnconfirmed(userId) ? network : userId!

/** Counts a call, and refuses it when there were too many. */
export const countCall = (
  { userId, connection: { network } }: Pick<Caller, 'userId' | 'connection'>,
  limit: Limit,
  amount = 1,
) => countFor(countedAs({ userId, network }), limit, amount)

/** Files and all else: accounts that anybody can make share a bound with their network. */
export const countStored = ({ userId, network }: Pick<Line, 'userId' | 'network'>, bytes: number) =>
  void (isUnconfirmed(userId) && countFor(network, 'storing', bytes / 2 ** 20))

export function countFor(whom: string, limit: Limit, amount = 1) {
  const { atOnce, every } = LIMITS[limit]
  const key = `${limit} ${whom}`
  const time = now().getTime()
  const known = restedAt.get(key) ?? 0
  const isPossible = known <= time + atOnce * every * SECOND
  // A test may have set the clock back since.
  const rested = isPossible ? Math.max(time, known) : time
  refuseUntil(rested - (atOnce - amount) * every * SECOND)
  restedAt.delete(key)
  restedAt.set(key, rested + amount * every * SECOND)
  if (restedAt.size > MOST_REMEMBERED) restedAt.delete(restedAt.keys().next().value!)
}
