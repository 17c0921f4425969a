/** Converts between moments and the local time of users, who can be in any time zone. */
import { Temporal } from 'temporal-polyfill'
import { now } from './clock'
import { db } from '../store/store'

const HOUR = 3_600_000

/** Returns the local date and time in a time zone. */
const localTimeAt = (moment: Date, timeZone: string) =>
  Temporal.Instant.fromEpochMilliseconds(moment.getTime()).toZonedDateTimeISO(timeZone).toPlainDateTime()
/**
 * Converts a local time into a moment. If the clocks skip this time in spring, it is moved forward by the skipped time.
 * If the time occurs twice in autumn, the first moment is returned.
 */
const momentOfLocalTime = (localTime: Temporal.PlainDateTime, timeZone: string) =>
  new Date(localTime.toZonedDateTime(timeZone).epochMilliseconds)

/**
 * Returns the moment of a local time. `day` is a date such as 2025-03-30, and `hour` the number of hours since
 * midnight.
 */
export const atLocal = (day: string, hour: number, timeZone: string) =>
  momentOfLocalTime(Temporal.PlainDateTime.from(day).add({ milliseconds: Math.round(hour * HOUR) }), timeZone)

/** Adds milliseconds to the local time: ten o'clock stays ten o'clock, even if the clocks change in between. */
export const laterOnClock = (moment: Date, by: number, timeZone: string) =>
  by ? momentOfLocalTime(localTimeAt(moment, timeZone).add({ milliseconds: by }), timeZone) : moment

/** Returns the day in a time zone, such as 2025-03-30. */
export const dayIn = (timeZone: string, moment = now()) =>
  localTimeAt(moment, timeZone).toPlainDate().toString()

/** Returns the difference between the local times of two moments, in milliseconds. */
export const localDifference = (from: Date, to: Date, timeZone: string) =>
  localTimeAt(from, timeZone).until(localTimeAt(to, timeZone)).total('milliseconds')

/** The current names of all time zones. Former names are valid, too, but checking them is much slower. */
const ZONES = new Set(Intl.supportedValuesOf('timeZone'))
const isZone = (name: string) => {
  if (ZONES.has(name)) return true
  try {
    return !!new Intl.DateTimeFormat('en', { timeZone: name })
  } catch {
    return false
  }
}

const LATEST_VISIT = { sort: { date: -1 }, fields: { timeZone: 1 } } as const

/**
 * Returns the time zone in which the user has last used the application, or undefined if it is not known. With several
 * users, returns the time zone of the first user for whom it is known.
 */
export function findZone(...userIds: (string | undefined)[]) {
  for (const userId of userIds) {
    const visit = userId && db.Activity.findOne({ userId }, LATEST_VISIT)
    if (visit && isZone(visit.timeZone)) return visit.timeZone
  }
  return undefined
}

const TEAM = { fields: { 'subscriptionData.professionalId': 1 } } as const
/** If the user is a client, returns the user id of the team's owner. */
const findOwner = (userId?: string) => {
  const client = userId && db.Clients.findOne({ userId }, TEAM)
  return client
    ? db.Professionals.findOne(client.subscriptionData.professionalId, { fields: { userId: 1 } })?.userId
    : undefined
}

/**
 * Returns the time zone of the first user for whom it is known. For a client who has not used the application yet,
 * returns the time zone of the team's owner.
 */
export const zoneOf = (...userIds: (string | undefined)[]) =>
  findZone(...userIds) ?? findZone(...userIds.map(findOwner)) ?? 'Europe/Madrid'

/** Returns the time zone that a page has sent, if it is valid, or else the time zone of the user. */
export const zoneOr = (named: string | undefined, userId?: string) =>
  named && isZone(named) ? named : zoneOf(userId)
