import { today, type Day } from './days'

/** Times of day, as "HH:mm". */
const DAY = 24 * 60

export const minutesOf = (time: string) => {
  const [hours = NaN, minutes = NaN] = time.split(':').map(Number)
  return hours * 60 + minutes
}

/** An end in the small hours belongs to the night before it; half a day or more is a slip. */
export const endsNextDay = (from: string, until: string) => minutesOf(from) - minutesOf(until) > DAY / 2

/** How many minutes something takes: more than none, unless its end is missing or wrong. */
export const minutesBetween = (from: string, until: string) =>
  minutesOf(until) - minutesOf(from) + (endsNextDay(from, until) ? DAY : 0)

const joined = (...parts: number[]) => parts.map(part => String(part).padStart(2, '0')).join(':')
export const timeAt = (minutes: number) => joined(Math.floor(minutes / 60), minutes % 60)
/** Whatever is moved keeps its length, if it had one. */
export const movedEnd = (from: string, until: string, newFrom: string) => {
  const length = minutesBetween(from, until)
  return newFrom && length > 0 ? timeAt((minutesOf(newFrom) + length) % DAY) : until
}
/** How long something took, as 01:05:00. */
export const clockText = (seconds: number) =>
  joined(Math.trunc(seconds / 3600), Math.trunc(seconds / 60) % 60, seconds % 60)

export const hourAfter = (time: string) => timeAt((minutesOf(time) + 60) % DAY)

/** When something new begins unless somebody says so. Of today, an hour that is still to come. */
export const usualStart = (day: Day) => {
  const next = new Date().getHours() + 1
  return timeAt((day === today() && next < 24 ? Math.max(next, 10) : 10) * 60)
}
