import { isFull } from '@/both/bookingLimits'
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
onDue<Change>(BOOKING, ({ sessionId, clientId, had }) => {
  const session = sessionWith(sessionId)
  const has = !!session?.participants?.includes(clientId)
  if (session && has !== had) writeToClient(clientId, sessionId, has ? 'new' : 'lost')
})

export const tellFreePlace = (sessionId: string) =>
  schedule({ kind: PLACE, key: sessionId, at: soon(), payload: sessionId })
onDue<string>(PLACE, sessionId => {
  const session = sessionWith(sessionId)
  if (session?.public && !isFull(session)) writeToQueue(session)
})
