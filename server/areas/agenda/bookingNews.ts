import { isFull } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import { now } from '../../time/clock'
import { onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { writeToClient, writeToQueue } from './letters'

/** Trainers can take a change back for a moment: only what has come of it by then is told. */
const TIME_TO_UNDO = 30_000
export const soon = () => new Date(now().getTime() + TIME_TO_UNDO)

export const sessionWith = (_id: string) => db.LiveSessions.findOne({ _id, removed: { $ne: true } })

interface Change {
  sessionId: string
  /** Of a series, the later dates for which the same is true. */
  later?: readonly string[]
  clientId: string
  /** Whether the client had a place before. */
  had: boolean
}
const BOOKING = 'tellBooking'
const PLACE = 'tellFreePlace'

/** To be called after the trainer has booked a client in or out. */
export function tellBooking(change: Change) {
  const key = `${change.sessionId} ${change.clientId}`
  const waiting = db.DueWork.findOne(`${BOOKING} ${key}`)?.payload as Change | undefined
  schedule({ kind: BOOKING, key, at: soon(), payload: waiting ?? change })
}

type Places = Pick<LiveSession, '_id' | 'participants'>
/** The same after a change of several dates, with who took part in them before: of a series, everybody hears once. */
export function tellBookings(before: readonly Places[]) {
  const changed = new Map<string, [clientId: string, had: boolean, dates: string[]]>()
  for (const { _id, participants } of before) {
    const [had, has] = [new Set(participants), new Set(db.LiveSessions.findOne(_id)!.participants)]
    for (const clientId of new Set([...had, ...has])) {
      const isIn = had.has(clientId)
      if (isIn === has.has(clientId)) continue
      const [, , dates] = changed.get(`${clientId} ${isIn}`) ?? [clientId, isIn, []]
      changed.set(`${clientId} ${isIn}`, [clientId, isIn, [...dates, _id]])
    }
  }
  for (const [clientId, had, [sessionId, ...later]] of changed.values())
    tellBooking({ sessionId: sessionId!, later, clientId, had })
}

onDue<Change>(BOOKING, ({ sessionId, later = [], clientId, had }) => {
  const news = [sessionId, ...later].filter(_id => {
    const session = db.LiveSessions.findOne(_id)
    const has = !!session?.participants?.includes(clientId)
    // Whoever was in until it was called off has heard of that.
    return session && has !== had && !(has && session.removed)
  })
  if (news.length) writeToClient(clientId, news[0]!, had ? 'lost' : 'new', news.length - 1)
})

export const tellFreePlace = (sessionId: string) =>
  schedule({ kind: PLACE, key: sessionId, at: soon(), payload: sessionId })
onDue<string>(PLACE, sessionId => {
  const session = sessionWith(sessionId)
  if (session?.public && !isFull(session)) writeToQueue(session)
})
