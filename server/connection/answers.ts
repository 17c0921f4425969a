/**
 * Makes it safe to repeat a call. A page that loses its connection sends its unanswered calls again, with the same ids.
 * If the first call has changed data, the server has stored its result. The repeated call then gets the stored result,
 * and does not run again. `calls.ts` uses these functions for every method.
 */
import type { MethodName } from '@/both/contract'
import { now } from '../time/clock'
import { db, hasWritten } from '../store/store'
import type { Caller } from '../rights/caller'

const DAY = 24 * 3_600_000
/**
 * How long the results of calls from the outbox of a device are stored, in ms. A phone may repeat such a call weeks
 * later, when it is switched on again.
 */
const MONTH = 30 * DAY

/**
 * Calls that sign a user in or out. If such a call is repeated, it runs again, because it has to sign in the new
 * connection. Its result is never stored, because it is secret.
 */
const OF_ONE_CONNECTION = new Set<string>([
  'signIn',
  'resumeSignIn',
  'signOut',
  'userSignup',
] satisfies MethodName[])

/** Calls that are still running, by the result of `keyOf`. A repeated call waits for the first one. */
const running = new Map<string, Promise<unknown>>()

/** The key contains the user id, so that nobody gets the result of another user's call. */
const keyOf = ({ userId = 'visitor', callId: own }: Caller, callId = own) => `${userId} ${callId}`
const findStoredResult = (key: string) => db.Answers.findOne(key) ?? db.AnswersToOutboxes.findOne(key)

/**
 * Returns true if the user's call with this id has changed data. The server remembers this for a day, or for a month if
 * the call came from the outbox of a device.
 */
export const wasTaken = (caller: Caller, callId: string) => !!findStoredResult(keyOf(caller, callId))

/** Runs a call. If it is a repeated call, returns the result of the first run instead. */
export function runOnce(caller: Caller, name: string, run: () => Promise<unknown>) {
  if (OF_ONE_CONNECTION.has(name)) return run()
  const key = keyOf(caller)
  const stored = findStoredResult(key)
  if (stored) return stored.result
  const first = running.get(key) ?? run().finally(() => running.delete(key))
  running.set(key, first)
  return first
}

/**
 * Stores the result of a call that has changed data. Does nothing for other calls, because these can run again. Call
 * this function inside the transaction of the call.
 */
export function storeResult(caller: Caller, name: string, result: unknown) {
  if (OF_ONE_CONNECTION.has(name) || !hasWritten()) return
  const at = now()
  const [answers, longest] = caller.fromOutbox ? [db.AnswersToOutboxes, MONTH] : [db.Answers, DAY]
  // The oldest results come first. Each new result removes up to two expired results, so that they do not pile up.
  for (const old of answers.find({}, { limit: 2 })) {
    if (at.getTime() - old.at.getTime() > longest) answers.remove(old._id)
  }
  answers.insert({ _id: keyOf(caller), at, result })
}
