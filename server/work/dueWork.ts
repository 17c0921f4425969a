/**
 * Due work is everything the server does at a planned time, such as reminders and renewals. `schedule` stores it in
 * the `DueWork` collection, in the same transaction as the change that requires it. Every second, `startDueWork` looks
 * for work that is due, and calls the handler that `onDue` has registered for its kind. Stored work survives a restart.
 * Work that fails is retried after 1 minute, then after 2, 4, 8 … minutes, and at least once a day.
 */
import { groupBy } from '@/both/groupBy'
import { randomId } from '@/both/ids'
import { now, onClockSet } from '../time/clock'
import { logLongWork } from './longWork'
import { Reader } from '../store/liveQueries'
import { db, transaction } from '../store/store'
import type { Requester, DueWork } from '../store/serverTables'

type Handler = (payload: never, at: Date) => void

const SECOND = 1000
const HOUR = 3600 * SECOND
const handlers = new Map<string, Handler>()

/** `current` returns the user whose request is running. `runAs` runs work as the given user. */
interface Requesters {
  current: () => Requester | undefined
  runAs: <T>(asker: Requester | undefined, work: () => T) => T
}
let requesters: Requesters = { current: () => undefined, runAs: (_, work) => work() }
/**
 * Sets the functions that find the user whose request is running, and that run work as a certain user.
 * `rights/currentCaller.ts` calls `setRequesters` once, because this folder must not import from `rights`.
 */
export const setRequesters = (all: Requesters) => (requesters = all)
/** Runs the work as the user who requested it. */
export const runAsRequester = <T>({ askedBy }: Pick<DueWork, 'askedBy'>, work: () => T) =>
  requesters.runAs(askedBy, work)

const idOf = (kind: string, key: string) => `${kind} ${key}`
let lastOrder = 0
const nextOrder = () => (lastOrder = Math.max(lastOrder + 1, Date.now() * 1000))

/** Plans work for the time `at`. Call it inside a transaction. Replaces planned work of the same kind and key. */
export function schedule(work: { kind: string; at: Date; key?: string; payload?: unknown }) {
  const { kind, at, key = randomId(), payload } = work
  cancel(kind, key)
  const planned = { kind, at, tryAt: at, failures: 0, order: nextOrder(), askedBy: requesters.current() }
  db.DueWork.insert({ _id: idOf(kind, key), ...planned, payload })
}

export const cancel = (kind: string, key: string) => db.DueWork.remove(idOf(kind, key))

/** Returns the time for which this work is planned, or undefined if it is not planned. */
export const findDueTime = (kind: string, key: string) => db.DueWork.findOne(idOf(kind, key))?.at

/**
 * Registers the handler for a kind of work. The handler runs in the transaction that also deletes the work, so it never
 * runs twice.
 */
export const onDue = <P>(kind: string, handler: (payload: P, at: Date) => void) => {
  handlers.set(kind, handler)
}

/** Notices are sent this long after the last change, because the user may undo the change. */
const UNDO_TIME = 30 * SECOND

/**
 * A change about which a user gets a notice: the id of this user, the id of what has changed, and its state before the
 * change.
 */
export type NoticedChange<Known> = readonly [reader: string, thing: string, known: Known]

/**
 * Delays notices about changes that may still be undone. Returns a function that collects changes. 30 seconds after the
 * last change for a user (`reader`), calls `tell` with the state of each changed thing before its first change. `tell`
 * must compare this state with the current state: if they are equal, the change was undone, and needs no notice.
 */
export function debounceNotices<Known>(
  kind: string,
  tell: (reader: string, before: [string, Known][]) => void,
) {
  interface Waiting {
    reader: string
    before: [thing: string, known: Known][]
  }
  onDue<Waiting>(kind, ({ reader, before }) => tell(reader, before))
  return (news: readonly NoticedChange<Known>[]) => {
    // Sends no notices about sample data and migrations, which are written before `startDueWork`.
    if (!isRunning) return
    for (const personalChanges of groupBy(news, ([reader]) => reader)) {
      const [[reader]] = personalChanges
      const waiting = db.DueWork.findOne(idOf(kind, reader))?.payload as Waiting | undefined
      const known = personalChanges.map(([, thing, before]) => [thing, before] as const)
      const before = [...new Map([...known, ...(waiting?.before ?? [])])]
      const at = new Date(now().getTime() + UNDO_TIME)
      schedule({ kind, key: reader, at, payload: { reader, before } })
    }
  }
}

const repeatedWork = new Map<string, (after: Date) => Date>()

export const nextNight = (after: Date) =>
  new Date(after.getFullYear(), after.getMonth(), after.getDate() + 1, 3)

/**
 * Registers work that repeats. `next` returns the next time after a date. If the server was stopped at several of these
 * times, the handler runs only once, with the first time that was missed.
 */
export const repeatWork = (kind: string, next: (after: Date) => Date, handler: (since: Date) => void) => {
  repeatedWork.set(kind, next)
  onDue(kind, (_, since) => {
    handler(since)
    schedule({ kind, key: 'next', at: next(now()) })
  })
}

/**
 * Plans all repeated work that is not planned yet. Also corrects times that were planned while the clock was ahead:
 * otherwise, the work would pause until then.
 */
const scheduleRepeatedWork = () =>
  transaction(() => {
    for (const [kind, next] of repeatedWork) {
      const [planned, at] = [findDueTime(kind, 'next'), next(now())]
      if (!planned || planned > at) schedule({ kind, key: 'next', at })
    }
  })

const findNextDue = () => {
  const next = db.DueWork.findOne({ kind: { $in: [...handlers.keys()] } }, { sort: { tryAt: 1, order: 1 } })
  return next && next.tryAt <= now() ? next : undefined
}

function perform(due: DueWork) {
  const { _id, kind, payload, at, failures } = due
  const run = () =>
    transaction(() => {
      db.DueWork.remove(_id)
      handlers.get(kind)!(payload as never, at)
    })
  try {
    logLongWork(kind, () => runAsRequester(due, run))
  } catch (error) {
    console.error(`Due work "${_id}" failed and will be tried again:`, error)
    const pause = Math.min(60 * SECOND * 2 ** failures, 24 * HOUR)
    const tryAt = new Date(now().getTime() + pause)
    transaction(() => db.DueWork.change(_id, work => Object.assign(work, { tryAt, failures: failures + 1 })))
  }
}

/** Does the work that is due. Stops after `longest` ms, and returns true if work is left. */
function doDueWork(reader: Reader, longest = Infinity) {
  const end = performance.now() + longest
  for (let next = reader.run(findNextDue); next; next = reader.run(findNextDue)) {
    if (performance.now() > end) return true
    perform(next)
  }
  return false
}

/**
 * A `Reader` keeps the sorted result between queries, so that finding the next of 100,000 planned messages stays fast.
 */
const createReader = () => new Reader(() => {})

export function runDueWork() {
  const reader = createReader()
  doDueWork(reader)
  reader.end()
}

/**
 * In ms. After this time, due work pauses to let the server answer requests. Thousands of notices may be due at the
 * same time.
 */
const LONGEST_TURN = 100

let isRunning = false

/**
 * Starts due work, beginning with the work that was missed while the server was stopped. Returns a function that stops
 * due work.
 */
export function startDueWork() {
  isRunning = true
  scheduleRepeatedWork()
  const reader = createReader()
  let continuation: NodeJS.Immediate | undefined
  let lastTurn = now()
  const doNextWork = (longest = LONGEST_TURN) => {
    clearImmediate(continuation)
    try {
      if (now() < lastTurn) scheduleRepeatedWork()
      lastTurn = now()
      if (doDueWork(reader, longest)) continuation = setImmediate(doNextWork)
    } catch (error) {
      console.error('Due work could not be saved:', error)
    }
  }
  doNextWork()
  const timer = setInterval(doNextWork, SECOND)
  // Only tests set the clock. They rely on all due work being done then, also on a busy computer.
  const stopListening = onClockSet(() => doNextWork(Infinity))
  return () => {
    isRunning = false
    clearInterval(timer)
    clearImmediate(continuation)
    stopListening()
    reader.end()
  }
}
