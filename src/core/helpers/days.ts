/**
 * There are two kinds of dates.
 *
 * A **calendar day** (`Day`) is the same in every time zone: a birthday, a day that the user has chosen, the days of a
 * series. Add and subtract days, never hours.
 *
 * A **moment** (`Date`) is a point in time: when something was sent, bought or changed, or when a session begins. Users
 * see the day of a moment in their own time zone: `dayOf(moment)`.
 *
 * **Planned items** have one or the other. A task for a whole day has a `day`, and also a `date` for code that does not
 * know `day`. A session only has a `date`. `plannedDay` and `plannedAt` return the day and the time at which the user's
 * calendar shows an item.
 *
 * **Payments** have a moment, and a `day`: the day of this moment in the time zone of the business. Users see the
 * `day`. A receipt has only a day.
 *
 * The functions in `dateTime.ts` write calendar days and moments as text.
 */
import { shallowRef } from 'vue'
import { storedDay as utcDayOf } from '@/both/days'

/** A calendar day, such as "2026-12-25". */
export type Day = string & { readonly __day: never }

const twoDigits = (part: number) => String(part).padStart(2, '0')

// Calendar days

export const isDay = (text: string): text is Day =>
  /^\d{4}-\d\d-\d\d$/.test(text) && dayOf(atNoon(text as Day)) === text

const lastKnownDay = shallowRef<Day>()
/** Updates everything on the page that uses `today()`, if a new day has begun. */
export const updateToday = () => (lastKnownDay.value = dayOf(new Date()))

/** Today's date. Reactive, because pages stay open overnight. */
export const today = () => {
  void lastKnownDay.value
  return dayOf(new Date())
}

export const dayAfter = (day: Day, days = 1) => dayOf(addDays(atNoon(day), days))

/** 25 for the 25th of December. */
export const dayOfMonth = (day: Day) => Number(day.slice(-2))

/** The seven days of the week, which starts on Monday in every language. */
export const weekOf = (day: Day) => {
  const monday = dayAfter(day, -((atNoon(day).getDay() + 6) % 7))
  return Array.from({ length: 7 }, (_, index) => dayAfter(monday, index))
}

/** Returns the day of a birthday, measurement or receipt, which is stored as midnight or noon UTC of that day. */
export const storedDay = (date?: Date | null) => {
  const isKnown = date && !Number.isNaN(date.getTime())
  return isKnown ? (utcDayOf(date) as Day) : undefined
}
export const dayToStore = (day: Day) => new Date(`${day}T00:00Z`)

// Moments

/** The day of a moment in the user's time zone, or undefined without a moment. */
export function dayOf(moment: Date): Day
export function dayOf(moment?: Date | null): Day | undefined
export function dayOf(moment?: Date | null) {
  if (!moment) return undefined
  const year = String(moment.getFullYear()).padStart(4, '0')
  return `${year}-${twoDigits(moment.getMonth() + 1)}-${twoDigits(moment.getDate())}`
}

/** Converts a time of the card provider, which is in seconds. */
export const fromSeconds = (seconds?: number | null) => (seconds ? new Date(seconds * 1000) : undefined)

/** Converts a day to a `Date`, at noon, because noon exists on every day in every time zone. Midnight does not. */
export const atNoon = (day: Day) => {
  const [year, month, date] = day.split('-').map(Number)
  return new Date(year!, month! - 1, date, 12)
}

interface Planned {
  readonly day?: string
  readonly date: Date
}
/** The time of a planned item. Items for a whole day are placed at noon, in every time zone. */
export const plannedAt = ({ day, date }: Planned) => (day ? atNoon(day as Day) : date)
export const plannedDay = ({ day, date }: Planned) => (day as Day | undefined) ?? dayOf(date)

/** Returns the moment of a day at a time such as "14:30", in the user's time zone. */
export const atTime = (day: Day, time: string) => {
  const moment = atNoon(day)
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  moment.setHours(hours, minutes)
  return moment
}

/** The first moment of a day in the user's time zone. */
export const startOfDay = (day: Day) => {
  const start = atNoon(day)
  start.setHours(0, 0, 0, 0)
  return start
}

/** The last moment of a day in the user's time zone. */
export const endOfDay = (day: Day) => new Date(+startOfDay(dayAfter(day)) - 1)

/** Returns the same time of day after a number of days, even if the clocks change in between. */
export const addDays = (moment: Date | number | string, days: number) => {
  const moved = new Date(moment)
  moved.setDate(moved.getDate() + days)
  return moved
}
