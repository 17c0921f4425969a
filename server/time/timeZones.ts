import { Temporal } from 'temporal-polyfill'
import { now } from './clock'
import { db } from '../store/store'

const HOUR = 3_600_000

/** What a clock on the wall shows there. */
const shownAt = (moment: Date, timeZone: string) =>
  Temporal.Instant.fromEpochMilliseconds(moment.getTime()).toZonedDateTimeISO(timeZone).toPlainDateTime()
/** An hour that the clocks skip is as much later as they jump; of one that they repeat, the first is meant. */
const whenShown = (shown: Temporal.PlainDateTime, timeZone: string) =>
  new Date(shown.toZonedDateTime(timeZone).epochMilliseconds)

/** When it is this hour of the day (`2025-03-30`) there. */
export const atLocal = (day: string, hour: number, timeZone: string) =>
  whenShown(Temporal.PlainDateTime.from(day).add({ milliseconds: Math.round(hour * HOUR) }), timeZone)

/** So much later on such a clock: ten o'clock stays ten o'clock when the clocks have changed. */
export const laterOnClock = (moment: Date, by: number, timeZone: string) =>
  by ? whenShown(shownAt(moment, timeZone).add({ milliseconds: by }), timeZone) : moment

/** The day (`2025-03-30`) that it is there. */
export const dayIn = (timeZone: string, moment = now()) => shownAt(moment, timeZone).toPlainDate().toString()

/** How far apart two moments are on such a clock. */
export const apartOnClock = (from: Date, to: Date, timeZone: string) =>
  shownAt(from, timeZone).until(shownAt(to, timeZone)).total('milliseconds')

/** Without older names, which count as well: to ask for one takes longer than all the rest. */
const ZONES = new Set(Intl.supportedValuesOf('timeZone'))
const isZone = (name: string) => {
  if (ZONES.has(name)) return true
  try {
    return !!new Intl.DateTimeFormat('en', { timeZone: name })
  } catch {
    return false
  }
}

const LATEST = { sort: { date: -1 }, fields: { timeZone: 1 } } as const

/** Where somebody has used the application last; of several people, the first of whom it is known. */
export function zoneOf(...userIds: (string | undefined)[]): string {
  for (const userId of userIds) {
    const use = userId && db.Activity.findOne({ userId }, LATEST)
    if (use && isZone(use.timeZone)) return use.timeZone
  }
  return 'Europe/Madrid'
}

/** The zone that a call names, or else the caller's. */
export const zoneOr = (named: string | undefined, userId?: string) =>
  named && isZone(named) ? named : zoneOf(userId)
