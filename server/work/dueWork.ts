import { grouped } from '@/both/grouped'
import { randomId } from '@/both/ids'
import { now, onClockSet } from '../time/clock'
import { watched } from './longWork'
import { Reader } from '../store/questions'
import { db, transaction } from '../store/store'
import type { Asker, DueWork } from '../store/serverTables'

type Handler = (payload: never, at: Date) => void

const SECOND = 1000
const HOUR = 3600 * SECOND
const handlers = new Map<string, Handler>()

/** Who asks for something right now, and how something is done as if that person did it. */
interface Askers {
  present: () => Asker | undefined
  actAs: <T>(asker: Asker | undefined, work: () => T) => T
}
let askers: Askers = { present: () => undefined, actAs: (_, work) => work() }
/** Handed down by the connection, which knows who calls. */
export const useAskers = (all: Askers) => (askers = all)
/** Does it as the person who has asked for it. */
export const forAsker = <T>({ askedBy }: Pick<DueWork, 'askedBy'>, work: () => T) =>
  askers.actAs(askedBy, work)

const idOf = (kind: string, key: string) => `${kind} ${key}`
let lastOrder = 0
const nextOrder = () => (lastOrder = Math.max(lastOrder + 1, Date.now() * 1000))

/** Belongs into a transaction. Replaces what was to be done for the same kind and key. */
export function schedule(work: { kind: string; at: Date; key?: string; payload?: unknown }) {
  const { kind, at, key = randomId(), payload } = work
  cancel(kind, key)
  const planned = { kind, at, tryAt: at, failures: 0, order: nextOrder(), askedBy: askers.present() }
  db.DueWork.insert({ _id: idOf(kind, key), ...planned, payload })
}

export const cancel = (kind: string, key: string) => db.DueWork.remove(idOf(kind, key))

/** When something is due; nothing when it is not planned. */
export const plannedFor = (kind: string, key: string) => db.DueWork.findOne(idOf(kind, key))?.at

/** The handler runs in one transaction with the note that its work is done, so that nothing happens twice. */
export const onDue = <P>(kind: string, handler: (payload: P, at: Date) => void) => {
  handlers.set(kind, handler)
}

/** Whoever has changed something can take it back for a moment. */
const TIME_TO_UNDO = 30 * SECOND

/** Which thing has changed, for whom that is news, and how that reader knows it. */
export type Noted<Known> = readonly [reader: string, thing: string, known: Known]

/**
 * For news of what can still be taken back. Gives what notes them. Once nothing has changed for a reader any more,
 * `tell` gets each thing as it was before the first change, and compares it with what has come of it.
 */
export function onNews<Known>(kind: string, tell: (reader: string, before: [string, Known][]) => void) {
  interface Waiting {
    reader: string
    before: [thing: string, known: Known][]
  }
  onDue<Waiting>(kind, ({ reader, before }) => tell(reader, before))
  return (news: readonly Noted<Known>[]) => {
    // Sample data, and what completes older data, are news to nobody.
    if (!isAtWork) return
    for (const its of grouped(news, ([reader]) => reader)) {
      const [[reader]] = its
      const waiting = db.DueWork.findOne(idOf(kind, reader))?.payload as Waiting | undefined
      const known = its.map(([, thing, before]) => [thing, before] as const)
      const before = [...new Map([...known, ...(waiting?.before ?? [])])]
      const at = new Date(now().getTime() + TIME_TO_UNDO)
      schedule({ kind, key: reader, at, payload: { reader, before } })
    }
  }
}

const returning = new Map<string, (after: Date) => Date>()

export const nextNight = (after: Date) =>
  new Date(after.getFullYear(), after.getMonth(), after.getDate() + 1, 3)

/**
 * For what is done again and again, from the server's first start on; `next` tells when. After a stop it is done once:
 * the handler learns since when it was due.
 */
export const onEvery = (kind: string, next: (after: Date) => Date, handler: (since: Date) => void) => {
  returning.set(kind, next)
  onDue(kind, (_, since) => {
    handler(since)
    schedule({ kind, key: 'next', at: next(now()) })
  })
}

const planReturning = () =>
  transaction(() => {
    for (const [kind, next] of returning) {
      if (!db.DueWork.findOne(idOf(kind, 'next'))) schedule({ kind, key: 'next', at: next(now()) })
    }
  })

const nextDue = () => {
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
    watched(kind, () => forAsker(due, run))
  } catch (error) {
    console.error(`Due work "${_id}" failed and will be tried again:`, error)
    const pause = Math.min(60 * SECOND * 2 ** failures, 24 * HOUR)
    const tryAt = new Date(now().getTime() + pause)
    transaction(() => db.DueWork.change(_id, work => Object.assign(work, { tryAt, failures: failures + 1 })))
  }
}

/** Tells whether it has stopped before everything was done. */
function work(reader: Reader, longest = Infinity) {
  const end = performance.now() + longest
  for (let next = reader.run(nextDue); next; next = reader.run(nextDue)) {
    if (performance.now() > end) return true
    perform(next)
  }
  return false
}

/** Among a hundred thousand planned messages the next one is found at once, since the order is followed. */
const follow = () => new Reader(() => {})

export function runDueWork() {
  const reader = follow()
  work(reader)
  reader.end()
}

/** Thousands may fall due at the same hour: for so long they may keep others waiting, in ms. */
const TURN = 100

let isAtWork = false

/** Does what fell due while the server was stopped, and from then on everything in its time. */
export function startDueWork() {
  isAtWork = true
  planReturning()
  const reader = follow()
  let goingOn: NodeJS.Immediate | undefined
  const look = () => {
    clearImmediate(goingOn)
    try {
      if (work(reader, TURN)) goingOn = setImmediate(look)
    } catch (error) {
      console.error('Due work could not be noted:', error)
    }
  }
  look()
  const ticking = setInterval(look, SECOND)
  const forget = onClockSet(look)
  return () => {
    isAtWork = false
    clearInterval(ticking)
    clearImmediate(goingOn)
    forget()
    reader.end()
  }
}
