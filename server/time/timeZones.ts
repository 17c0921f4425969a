import { now } from './clock'
import { db } from '../store/store'

const HOUR = 3_600_000

/** Making one takes a hundred times as long as using it. */
const clocks = new Map<string, Intl.DateTimeFormat>()
const clockOf = (timeZone: string) => {
  const known = clocks.get(timeZone)
  if (known) return known
  const clock = new Intl.DateTimeFormat('en-US', { timeZone, timeZoneName: 'longOffset' })
  clocks.set(timeZone, clock)
  return clock
}

const offsetAt = (time: number, timeZone: string) => {
  const name = clockOf(timeZone)
    .formatToParts(time)
    .find(({ type }) => type === 'timeZoneName')!.value
  const [, sign, hours = 0, minutes = 0] = /([+-])(\d\d):(\d\d)/.exec(name) ?? []
  return (Number(hours) + Number(minutes) / 60) * HOUR * (sign === '-' ? -1 : 1)
}

/**
 * When a clock on the wall of this time zone shows something, given as if it were shown in Greenwich. An hour that the
 * clocks skip is as much later as they jump; of one that they repeat, the first is meant.
 */
function whenShown(shown: number, timeZone: string) {
  const [before, after] = [-24, 24].map(hours => shown - offsetAt(shown + hours * HOUR, timeZone)) as [
    number,
    number,
  ]
  const isRight = (time: number) => time + offsetAt(time, timeZone) === shown
  return new Date(isRight(after) && !isRight(before) ? after : before)
}

/** When it is this hour of the day (`2025-03-30`) there. */
export const atLocal = (day: string, hour: number, timeZone: string) =>
  whenShown(Date.parse(`${day}T00:00Z`) + hour * HOUR, timeZone)

/** So much later on such a clock: ten o'clock stays ten o'clock when the clocks have changed. */
export const laterOnClock = (moment: Date, by: number, timeZone: string) =>
  by ? whenShown(moment.getTime() + offsetAt(moment.getTime(), timeZone) + by, timeZone) : moment

/** The day (`2025-03-30`) that it is there. */
export const dayIn = (timeZone: string, moment = now()) => {
  const time = moment.getTime()
  return new Date(time + offsetAt(time, timeZone)).toISOString().slice(0, 10)
}

/** How far apart two moments are on such a clock. */
export const apartOnClock = (from: Date, to: Date, timeZone: string) =>
  to.getTime() + offsetAt(to.getTime(), timeZone) - from.getTime() - offsetAt(from.getTime(), timeZone)

const isZone = (name: string) => {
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
