/** Calculates with times of day, which are texts such as "14:30". */
import { today, type Day } from './days'

/** In minutes. */
const DAY = 24 * 60

export const minutesOf = (time: string) => {
  const [hours = NaN, minutes = NaN] = time.split(':').map(Number)
  return hours * 60 + minutes
}

/**
 * Whether the end is on the next day, such as 23:00 to 01:00. An end that is at most 12 hours before the start, such as
 * 10:00 to 09:45, is a typing error instead.
 */
export const endsNextDay = (from: string, until: string) => minutesOf(from) - minutesOf(until) > DAY / 2

/** The duration in minutes. Negative if the end is a typing error (see `endsNextDay`), NaN if a time is missing. */
export const minutesBetween = (from: string, until: string) =>
  minutesOf(until) - minutesOf(from) + (endsNextDay(from, until) ? DAY : 0)

const joinTwoDigits = (...parts: number[]) => parts.map(part => String(part).padStart(2, '0')).join(':')
export const timeAt = (minutes: number) => joinTwoDigits(Math.floor(minutes / 60), minutes % 60)
/** Returns the end time after the start was moved to `newFrom`, so that the duration stays the same. */
export const movedEnd = (from: string, until: string, newFrom: string) => {
  const length = minutesBetween(from, until)
  return newFrom && length > 0 ? timeAt((minutesOf(newFrom) + length) % DAY) : until
}
/** Writes a duration, such as "01:05:00". */
export const clockText = (seconds: number) =>
  joinTwoDigits(Math.trunc(seconds / 3600), Math.trunc(seconds / 60) % 60, seconds % 60)

export const hourAfter = (time: string) => timeAt((minutesOf(time) + 60) % DAY)

/** The suggested start of a new item: 10:00, or today the next full hour if it is later. */
export const usualStart = (day: Day) => {
  const next = new Date().getHours() + 1
  return timeAt((day === today() && next < 24 ? Math.max(next, 10) : 10) * 60)
}
