/**
 * Changes the participants of sessions. Each participant has a copy of the session in their calendar, and a booking in
 * `participantsLog` that says how the place is paid. Always change sessions with `changeSession`, which updates the
 * copies and the bookings.
 */
import type { LiveSession } from '@/both/contract/liveSessions'
import { isSame } from '@/both/edits'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { NOT_ARCHIVED } from '../sharing'
import {
  updateAwaitsVoucher,
  keepPayment,
  findKeptPayment,
  restoreBooking,
  payNew,
  cancelPayment,
  updateUsedSessions,
  type Booking,
} from './placePayments'

export const withoutParticipants = (session: LiveSession) => {
  const { participants: _who, participantsLog: _log, clientsQueue: _queue, ...content } = session
  return content
}
const hasSameContent = (one: LiveSession, other: LiveSession) =>
  isSame(
    { ...withoutParticipants(one), updatedAt: undefined },
    { ...withoutParticipants(other), updatedAt: undefined },
  )

/** The fields that a client's calendar event copies from a session. They do not name the other participants. */
const calendarCopyFor = (clientId: string, session: LiveSession) => ({
  title: session.title,
  date: session.date,
  payload: { ...withoutParticipants(session), participants: [clientId] },
  updatedAt: now(),
})

export interface SessionChange {
  before?: LiveSession
  after: LiveSession
}

export const participantsOf = (session?: LiveSession) =>
  new Set(session?.removed ? [] : session?.participants)
/** Returns the participants who also take part in a copy of the session: all except archived and deleted clients. */
export const participantsOfCopy = ({ participants = [] }: LiveSession) =>
  participants.filter(_id => db.Clients.findOne({ _id, ...NOT_ARCHIVED }))
export const findDifferences = (before: ReadonlySet<string>, after: ReadonlySet<string>) =>
  [...before, ...after].filter(clientId => before.has(clientId) !== after.has(clientId))

/**
 * Updates the copies of a session in the calendars of the clients. Call it after every change of a session. Clients who
 * no longer take part lose the event, unless it is completed. `before`: the session before the change. If it is given,
 * calendars that need no change are skipped.
 */
export function updateCalendars(sessionId: string, before?: LiveSession) {
  const session = db.LiveSessions.findOne(sessionId)!
  const participants = participantsOf(session)
  const isAsBefore = !!before && hasSameContent(before, session)
  const changed = isAsBefore ? findDifferences(participantsOf(before), participants) : undefined
  if (!isAsBefore) updateUsedSessions(session, before)
  const missing = changed ? new Set(changed.filter(clientId => participants.has(clientId))) : participants
  const events = { 'payload._id': sessionId, type: 'liveSession', removed: { $ne: true } } as const
  for (const { _id, clientId, completed } of db.CalEvents.find({
    ...events,
    ...(changed && { clientId: { $in: changed } }),
  })) {
    if (missing.delete(clientId))
      db.CalEvents.change(_id, draft => Object.assign(draft, calendarCopyFor(clientId, session)))
    else if (!completed) db.CalEvents.change(_id, draft => Object.assign(draft, { removed: true }))
  }
  for (const clientId of missing) {
    db.CalEvents.insert({
      clientId,
      professionalId: session.owner,
      type: 'liveSession',
      completed: false,
      removed: false,
      createdAt: now(),
      ...calendarCopyFor(clientId, session),
    })
  }
}

interface BookingTerms {
  bookedBy?: 'professional' | 'client'
  /** The voucher that should pay. Default: the voucher that ends first. */
  voucherId?: string
  /** The payment, if the client has already paid for this place in the session. */
  paid?: Partial<Booking>
  /** The canceled booking to restore, if the cancellation is undone. */
  former?: Booking
}

/**
 * Sets the participants of a session. Clients who stay keep their bookings. New participants are removed from the
 * waiting list. If a client has booked the session from an offer (`fromAppointment`), the session is deleted when this
 * client leaves, so that other clients can book the hour.
 */
export function setParticipants(
  session: LiveSession,
  clientIds: readonly string[],
  { bookedBy = 'professional', voucherId, paid, former }: BookingTerms = {},
) {
  const before = new Set(session.participants)
  const after = new Set(clientIds)
  const log = (session.participantsLog ?? []).map(entry =>
    before.has(entry.clientId) && !after.has(entry.clientId)
      ? { ...cancelPayment(entry), canceled: true }
      : entry,
  )
  const added = clientIds.filter(clientId => !before.has(clientId))
  const booked = { canceled: false, bookedBy, bookedDate: now() }
  if (session.clientsQueue?.length && added.length) {
    const addedUserIds = new Set(db.Clients.find({ _id: { $in: added } }).map(({ userId }) => userId))
    session.clientsQueue = session.clientsQueue.filter(waiting => !addedUserIds.has(waiting))
  }
  if (session.fromAppointment && before.size && !after.size) session.removed = true
  session.participants = [...after]
  session.participantsLog = [
    ...log.filter(({ clientId }) => !added.includes(clientId)),
    ...added.map(clientId =>
      former?.clientId === clientId
        ? restoreBooking(session, former)
        : {
            clientId,
            ...booked,
            ...(paid ?? findKeptPayment(log, clientId) ?? payNew(session, clientId, voucherId)),
          },
    ),
  ]
}

/** Changes a session, and updates the bookings and calendars. */
export function changeSession(sessionId: string, edit: (draft: LiveSession) => void) {
  const before = db.LiveSessions.findOne(sessionId)!
  db.LiveSessions.change(sessionId, draft => {
    edit(draft)
    updateAwaitsVoucher(draft, before)
    if (+draft.date === +before.date) return
    draft.movedAt = now()
    // Correcting the time of a past session does not count, because the session has already taken place.
    if (draft.date > now() || before.date > now()) draft.isMovedToPast = draft.date <= now()
  })
  updateCalendars(sessionId, before)
}

export const joinSession = (sessionId: string, joining: string, booking?: BookingTerms) =>
  changeSession(sessionId, draft => setParticipants(draft, [...(draft.participants ?? []), joining], booking))

/** Removes a participant. `isLate`: it is too late to cancel for free, so the voucher does not get the session back. */
export function leaveSession(sessionId: string, leaving: string, { isLate = false } = {}) {
  const session = db.LiveSessions.findOne(sessionId)
  if (!session?.participants?.includes(leaving)) return
  const staying = session.participants.filter(clientId => clientId !== leaving)
  changeSession(sessionId, draft => {
    if (isLate)
      draft.participantsLog = draft.participantsLog?.map(booking =>
        booking.clientId === leaving ? keepPayment(booking) : booking,
      )
    setParticipants(draft, staying)
  })
}

export const placesToCome = (clientId: string) =>
  db.LiveSessions.find(
    { participants: clientId, removed: { $ne: true }, date: { $gt: now() } },
    { sort: { date: 1 } },
  )

/** Cancels the client's places in all future sessions, so that other clients can book them. */
export function cancelFuturePlaces(clientId: string) {
  for (const { _id } of placesToCome(clientId)) leaveSession(_id, clientId)
}
