import type { LiveSession } from './contract/liveSessions'
import type { Professional } from './contract/core'

type Business = Pick<Professional, 'bookingPreferences'>

const MINUTE = 60_000
const minutesBefore = (start: Date, minutes: unknown) =>
  new Date(start.getTime() - (Number(minutes) || 0) * MINUTE)

/**
 * Returns the time until which clients can book a session that begins at `start`. If the business has set no limit,
 * this is `start`.
 */
export const bookingEnds = ({ bookingPreferences = {} }: Business, start: Date) => {
  const { limitTimeToSchedule, minutesLimitSchedule } = bookingPreferences
  return minutesBefore(start, limitTimeToSchedule ? minutesLimitSchedule : 0)
}

/**
 * Returns the time until which clients can cancel a session that begins at `start`, or undefined if the business has
 * set no limit.
 */
export const cancellationEnds = ({ bookingPreferences = {} }: Business, start: Date) => {
  const { limitTimeToCancel, minutesLimitCancel } = bookingPreferences
  return limitTimeToCancel ? minutesBefore(start, minutesLimitCancel) : undefined
}

type Time = Pick<LiveSession, 'date' | 'duration'>
export const endOfSession = ({ date, duration }: Time) => new Date(date.getTime() + duration * MINUTE)
export const isOver = (session: Time, now: Date) => endOfSession(session) < now
export const isMoved = (before: Time, after: Time) =>
  +before.date !== +after.date || before.duration !== after.duration

type Places = Pick<LiveSession, 'limit' | 'participants'>

export const isOverLimit = (limit: LiveSession['limit'], taken: number) =>
  Number(limit) > 0 && taken > Number(limit)
export const isFull = ({ limit, participants = [] }: Places) =>
  Number(limit) > 0 && participants.length >= Number(limit)

export const canBook = (business: Business, { date }: Pick<LiveSession, 'date'>, now: Date) =>
  now < bookingEnds(business, date)

type Booking = NonNullable<LiveSession['participantsLog']>[number]

/**
 * Whether the client had no chance to cancel in time, because it was already too late when the team added the client or
 * moved the session.
 */
export const couldNotCancelInTime = (
  business: Business,
  { date, movedAt }: Pick<LiveSession, 'date' | 'movedAt'>,
  { bookedBy, bookedDate }: Pick<Booking, 'bookedBy' | 'bookedDate'>,
) => {
  const end = cancellationEnds(business, date)
  const addedAt = bookedBy === 'professional' ? bookedDate : undefined
  const isMovedSince = !!movedAt && !(bookedDate && bookedDate > movedAt)
  return !!end && ((!!addedAt && addedAt > end) || (isMovedSince && movedAt > end))
}

/**
 * Whether a client can cancel a session free of charge. The business can set a time limit for this. Without a limit, or
 * if the client's booking (`own`) has the field `isFreeToLeave`, clients can cancel until the session begins.
 */
export const canCancel = (
  business: Business,
  { date }: Pick<LiveSession, 'date'>,
  now: Date,
  own?: Pick<Booking, 'isFreeToLeave'>,
) => now <= date && (!!own?.isFreeToLeave || now <= (cancellationEnds(business, date) ?? date))

type Hours = readonly { readonly start: string; readonly end: string }[]
/** Whether some of the periods overlap. Times are HH:mm, and each end is after its start. */
export const overlap = (hours: Hours) => {
  const inOrder = hours.toSorted((one, other) => one.end.localeCompare(other.end))
  return inOrder.some(({ start }, at) => at > 0 && start < inOrder[at - 1]!.end)
}
