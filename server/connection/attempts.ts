/**
 * Limits how often users can call the server, guess passwords and store data. An account with a confirmed email has
 * limits of its own. Visitors and all other accounts share the limits of their network, because anybody can create such
 * accounts. Many people may share a network, for example in a gym, so one user must not be able to lock out the others.
 * All counters are in memory, and a restart resets them.
 */
import { LIMITS, PAGE_LIMITS, type RateLimit, type Limit } from '@/both/contract/define'
import { db } from '../store/store'
import { now } from '../time/clock'
import { createFairQueue } from '../work/fairQueue'
import type { Caller, PageConnection } from '../rights/caller'
import { refuseUntil } from '../rights/refuse'

const SECOND = 1000
const MINUTE = 60 * SECOND
const MOST_REMEMBERED = 10_000

const pause = (time: number) => new Promise(end => setTimeout(end, time))

const failures = new Map<string, { count: number; at: number }>()

/** Returns the number of failures, minus one for every `forgiveness` ms since the latest failure. */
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

/**
 * The number of wrong guesses at a secret, such as a password, without a delay. After more wrong guesses, the user has
 * to wait for 1 second, then for 2, 4, 8 …
 */
const FREE_GUESSES = 5
const LONGEST_WAIT = 15 * MINUTE
const FORGIVENESS = 60 * MINUTE

/**
 * Counts a guess at a secret, such as the password of an account. `account` identifies the secret. Refuses the guess if
 * it comes too soon after earlier guesses. Each guess is counted as wrong before its result is known, because many
 * guesses may arrive at the same time.
 *
 * Returns a function to call if the guess was right. This function deletes the earlier wrong guesses at the same secret
 * from the counters, because the user had only mistyped.
 */
export function countAttempt(network: string, account: string) {
  const guessKey = `${account} ${network}`
  const { count, at } = failures.get(guessKey) ?? { count: 0, at: 0 }
  if (count > FREE_GUESSES) refuseUntil(at + Math.min(SECOND * 2 ** (count - FREE_GUESSES - 1), LONGEST_WAIT))
  addFailures(guessKey, FORGIVENESS)
  return () => {
    addFailures(network, MINUTE, 1 - (failures.get(guessKey)?.count ?? 1))
    failures.delete(guessKey)
  }
}

/**
 * The number of wrong passwords after which a network is slowed down. The count goes down by one each minute, so that
 * everybody in a full gym can sign in.
 */
const FREE_FAILURES = 50
/**
 * How many passwords of one network are checked at the same time. The limit for all networks together is in
 * `server/areas/accounts/passwords.ts`.
 */
const AT_ONCE = 2
const checking = new Map<string, { inTurn: ReturnType<typeof createFairQueue>; waiting: number }>()
/** Passwords from connections with fewer wrong passwords than this are checked first. */
const FREE_PER_CONNECTION = 3
const wrongPasswords = new WeakMap<PageConnection, number>()

/**
 * Returns true if the password is right. Connections of the same network take turns. A network with many wrong
 * passwords, such as one that tries many accounts, is slowed down to about one wrong password a second. Nobody is
 * refused, and connections with few wrong passwords go first.
 */
export async function checkPasswordInTurn(line: PageConnection, isRight: () => Promise<boolean>) {
  const { network } = line
  const turns = checking.get(network) ?? { inTurn: createFairQueue(AT_ONCE), waiting: 0 }
  checking.set(network, turns)
  turns.waiting++
  const wrongOnConnection = () => wrongPasswords.get(line) ?? 0
  try {
    return await turns.inTurn(
      { requester: line, isUrgent: wrongOnConnection() < FREE_PER_CONNECTION },
      async () => {
        // The page has disconnected, so nobody waits for the result.
        if (line.isClosed) return false
        if (await isRight()) return true
        wrongPasswords.set(line, wrongOnConnection() + 1)
        addFailures(network, MINUTE)
        if (failuresOf(network, MINUTE) > FREE_FAILURES) await pause(AT_ONCE * SECOND)
        return false
      },
    )
  } finally {
    if (!--turns.waiting) checking.delete(network)
  }
}

/**
 * The time, in ms since 1970, from which the full number of calls is possible again. The key contains the name of the
 * limit, and the account or network.
 */
const restedAt = new Map<string, number>()

/** True for visitors, and for accounts whose email is not confirmed. Anybody can create any number of such accounts. */
export const isUnconfirmed = (userId?: string) => !userId || !!db.Users.findOne(userId)?.unconfirmed

/** Returns the key under which calls are counted: the account if its email is confirmed, otherwise the network. */
export const countedAs = ({ userId, network }: Pick<PageConnection, 'userId' | 'network'>) =>
  isUnconfirmed(userId) ? network : userId!

const pages = new WeakMap<PageConnection, Map<Limit, number>>()

/**
 * Counts a call of one page, and refuses the call if the page has reached its own limit. Returns whether the call also
 * counts for the whole network. This is the case if the page has used more than a tenth of its limit, or if single
 * pages have no limit for such calls.
 */
function callsOften(line: PageConnection, limit: Limit) {
  const pageLimit = PAGE_LIMITS[limit]
  if (!pageLimit) return true
  const rested = pages.get(line) ?? new Map<Limit, number>()
  pages.set(line, rested)
  rested.set(limit, afterCalls(rested.get(limit), pageLimit))
  return rested.get(limit)! - now().getTime() > (pageLimit.atOnce / 10) * pageLimit.every * SECOND
}

/**
 * These limits do not apply to visitors' pages that call rarely, because users must always be able to reconnect and to
 * sign in.
 */
const ESSENTIAL_LIMITS: readonly Limit[] = ['pageLoads', 'signIns']
/** Returns the key for counting the calls of pages that call rarely. All such pages of a network share one limit. */
export const modestPagesOf = (network: string) => `pages of ${network}`

/**
 * Counts a call, and refuses it if there were too many. Visitors' pages that call rarely are counted separately, so
 * that another page of their network cannot block them by calling often.
 */
export function countCall({ userId, connection }: Pick<Caller, 'userId' | 'connection'>, limit: Limit) {
  const whom = countedAs({ userId, network: connection.network })
  if (whom === userId || callsOften(connection, limit)) countFor(whom, limit)
  else if (!ESSENTIAL_LIMITS.includes(limit)) countFor(modestPagesOf(whom), limit)
}

/**
 * Counts the size of stored files and documents. Only visitors and accounts without a confirmed email have a limit,
 * which they share with their network.
 */
export const countStored = ({ userId, network }: Pick<PageConnection, 'userId' | 'network'>, bytes: number) =>
  void (isUnconfirmed(userId) && countFor(network, 'storage', bytes / 2 ** 20))

/**
 * Counts `amount` calls, and refuses them if they exceed the limit. Returns the time from which the full number of
 * calls is available again. `known` is the time that was returned for the previous call.
 */
function afterCalls(known = 0, { atOnce, every }: RateLimit, amount = 1) {
  const time = now().getTime()
  const isPossible = known <= time + atOnce * every * SECOND
  // Ignores `known` if it is too far in the future: a test has then set the clock back.
  const rested = isPossible ? Math.max(time, known) : time
  refuseUntil(rested - (atOnce - amount) * every * SECOND)
  return rested + amount * every * SECOND
}

/**
 * Counts calls under any key, such as a network or the receiver of a mail, and refuses them above the limit. A negative
 * `amount` subtracts calls.
 */
export function countFor(whom: string, limit: Limit, amount = 1) {
  const key = `${limit} ${whom}`
  const rested = afterCalls(restedAt.get(key), LIMITS[limit], amount)
  restedAt.delete(key)
  restedAt.set(key, rested)
  if (restedAt.size > MOST_REMEMBERED) restedAt.delete(restedAt.keys().next().value!)
}
