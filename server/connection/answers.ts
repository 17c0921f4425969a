import type { MethodName } from '@/both/contract'
import { now } from '../time/clock'
import { db, hasWritten } from '../store/store'
import type { Caller } from './caller'

const DAY = 24 * 3_600_000
/** A phone that lost an answer may be switched on again weeks later. */
const MONTH = 30 * DAY

/** What they do, they do to one connection, and their answers are secret: a repeat on another one runs anew. */
const OF_ONE_CONNECTION = new Set<string>([
  'signIn',
  'resumeSignIn',
  'signOut',
  'userSignup',
] satisfies MethodName[])

/** First runs that have not ended yet. */
const running = new Map<string, Promise<unknown>>()

/** An id belongs to the person who has used it. */
const keyOf = ({ userId = 'visitor', callId: own }: Caller, callId = own) => `${userId} ${callId}`
const storedAnswer = (key: string) => db.Answers.findOne(key) ?? db.AnswersToOutboxes.findOne(key)

/** Whether it has changed what is stored, under that id. */
export const wasTaken = (caller: Caller, callId: string) => !!storedAnswer(keyOf(caller, callId))

/** Runs a call, unless it is the repeat of one whose answer got lost: that gets the first answer. */
export function once(caller: Caller, name: string, run: () => Promise<unknown>) {
  if (OF_ONE_CONNECTION.has(name)) return run()
  const key = keyOf(caller)
  const stored = storedAnswer(key)
  if (stored) return stored.result
  const first = running.get(key) ?? run().finally(() => running.delete(key))
  running.set(key, first)
  return first
}

/** Belongs into the transaction of the call. One that has changed nothing may as well run again. */
export function keepAnswer(caller: Caller, name: string, result: unknown) {
  if (OF_ONE_CONNECTION.has(name) || !hasWritten()) return
  const at = now()
  const [answers, longest] = caller.fromOutbox ? [db.AnswersToOutboxes, MONTH] : [db.Answers, DAY]
  // The oldest come first. Two go for each that comes, so that only those of the last day, or month, remain.
  for (const old of answers.find({}, { limit: 2 })) {
    if (at.getTime() - old.at.getTime() > longest) answers.remove(old._id)
  }
  answers.insert({ _id: keyOf(caller), at, result })
}
