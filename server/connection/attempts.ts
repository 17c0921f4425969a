import { LIMITS, OF_ONE_PAGE, type Bound, type Limit } from '@/both/contract/define'
import { db } from '../store/store'
import { now } from '../time/clock'
import { turnsFor } from '../work/inTurn'
import type { Caller, Line } from './caller'
import { refuseUntil } from './refuse'

const SECOND = 1000
const MINUTE = 60 * SECOND
const MOST_REMEMBERED = 10_000

const pause = (time: number) => new Promise(end => setTimeout(end, time))

const failures = new Map<string, { count: number; at: number }>()

/** After each `forgiveness` one less counts. */
function failuresOf(key: string, forgiveness: number) {
  const time = now().getTime()
  const { count, at } = failures.get(key) ?? { count: 0, at: time }
  return Math.max(0, count - Math.max(0, time - at) / forgiveness)
}

function addFailures(key: string, forgiveness: number, more = 1) {
  const count = Math.max(0, failuresOf(key, forgiveness) + more)
  failures.delete(key)
  failures.set(key, { count, at: now().getTime() })
  if (failures.size > MOST_REMEMBERED) failures.delete(failures.keys().next().value!)
}

/** So many guesses at one account cost nothing; each further one makes the next wait, twice as long every time. */
const FREE_GUESSES = 5
const LONGEST_WAIT = 15 * MINUTE
const FORGIVENESS = 60 * MINUTE

/**
 * Counts a guess at an account, or at something else that is named, as a failure before its outcome is known, so that many
 * at once do not slip through. Whoever is right calls the function that this gives: what the same person has mistyped
 * before is no attack, either.
 */
export function countAttempt(network: string, account: string) {
  const guessed = `${account} ${network}`
  const { count, at } = failures.get(guessed) ?? { count: 0, at: 0 }
  if (count > FREE_GUESSES) refuseUntil(at + Math.min(SECOND * 2 ** (count - FREE_GUESSES - 1), LONGEST_WAIT))
  addFailures(guessed, FORGIVENESS)
  return () => {
    addFailures(network, MINUTE, 1 - (failures.get(guessed)?.count ?? 1))
    failures.delete(guessed)
  }
}

/** What a whole gym may mistype within minutes. */
const FREE_FAILURES = 50
/** Of all passwords that are worked out at the same time, as many as one network may keep busy. */
const AT_ONCE = 2
const checking = new Map<string, { inTurn: ReturnType<typeof turnsFor>; waiting: number }>()
/** How often somebody mistypes before going on with another page. */
const FREE_ON_A_LINE = 3
const wrongOn = new WeakMap<Line, number>()

/**
 * Tells whether a password is right, one line of a network after the other. Whoever tries one account after the other is
 * slowed down, and nobody refused: from then on a wrong one takes so long that a network gets through one a second, and
 * lines without many wrong ones go first.
 */
export async function checkInTurn(line: Line, isRight: () => Promise<boolean>) {
  const { network } = line
  const own = checking.get(network) ?? { inTurn: turnsFor(AT_ONCE), waiting: 0 }
  checking.set(network, own)
  own.waiting++
  const wrong = () => wrongOn.get(line) ?? 0
  try {
    return await own.inTurn({ whose: line, isUrgent: wrong() < FREE_ON_A_LINE }, async () => {
      // Nobody waits for the answer any more.
      if (line.isClosed) return false
      if (await isRight()) return true
      wrongOn.set(line, wrong() + 1)
      addFailures(network, MINUTE)
      if (failuresOf(network, MINUTE) > FREE_FAILURES) await pause(AT_ONCE * SECOND)
      return false
    })
  } finally {
    if (!--own.waiting) checking.delete(network)
  }
}

/** For each account or address and limit, the moment from which it can call again as often as at first. */
const restedAt = new Map<string, number>()

/** Anybody can make accounts without end, until their addresses have to be real. */
export const isUnconfirmed = (userId?: string) => !userId || !!db.Users.findOne(userId)?.unconfirmed

/** Whose address is confirmed shares no limit with others, all else of a network has one together. */
export const countedAs = ({ userId, network }: Pick<Line, 'userId' | 'network'>) =>
  isUnconfirmed(userId) ? network : userId!

const pages = new WeakMap<Line, Map<Limit, number>>()

/** Tells whether a page has asked for much more than others do, and refuses it when that was too much. */
function isGreedy(line: Line, limit: Limit) {
  const bound = OF_ONE_PAGE[limit]
  if (!bound) return true
  const rested = pages.get(line) ?? new Map<Limit, number>()
  pages.set(line, rested)
  rested.set(limit, afterCalls(rested.get(limit), bound))
  return rested.get(limit)! - now().getTime() > (bound.atOnce / 10) * bound.every * SECOND
}

/** Coming back and signing in must always be possible. */
const FREE: readonly Limit[] = ['opening', 'entering']
/** What they do together is counted apart: no single page can use it up. */
export const modestPagesOf = (network: string) => `pages of ${network}`

/**
 * Counts a call, and refuses it when there were too many. A visitor's page that asks for no more than pages do is not
 * stopped by one of its network that asks for more.
 */
export function countCall({ userId, connection }: Pick<Caller, 'userId' | 'connection'>, limit: Limit) {
  const whom = countedAs({ userId, network: connection.network })
  if (whom === userId || isGreedy(connection, limit)) countFor(whom, limit)
  else if (!FREE.includes(limit)) countFor(modestPagesOf(whom), limit)
}

/** Files and all else: accounts that anybody can make share a bound with their network. */
export const countStored = ({ userId, network }: Pick<Line, 'userId' | 'network'>, bytes: number) =>
  void (isUnconfirmed(userId) && countFor(network, 'storing', bytes / 2 ** 20))

/** The moment from which somebody can call again as often as at first. Refuses what is too much. */
function afterCalls(known = 0, { atOnce, every }: Bound, amount = 1) {
  const time = now().getTime()
  const isPossible = known <= time + atOnce * every * SECOND
  // A test may have set the clock back since.
  const rested = isPossible ? Math.max(time, known) : time
  refuseUntil(rested - (atOnce - amount) * every * SECOND)
  return rested + amount * every * SECOND
}

export function countFor(whom: string, limit: Limit, amount = 1) {
  const key = `${limit} ${whom}`
  const rested = afterCalls(restedAt.get(key), LIMITS[limit], amount)
  restedAt.delete(key)
  restedAt.set(key, rested)
  if (restedAt.size > MOST_REMEMBERED) restedAt.delete(restedAt.keys().next().value!)
}
