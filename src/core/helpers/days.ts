import { shallowRef } from 'vue'
import { storedDay as dayInGreenwich } from '@/both/days'

/**
 * Dates are of two kinds.
 *
 * A **calendar day** is the same day wherever it is read: a birthday, a day that was chosen, the days of a series.
 * Forms and reckoning use it as a `Day`, and it is counted by days, never by hours.
 *
 * A **moment** is a `Date`: when something was sent, bought, changed, or begins. People see the day that it has
 * where they are: `dayOf(moment)`.
 *
 * What is **planned** is either: a task for a day carries that day, and a moment beside it for those who read nothing
 * else; a session has its moment alone. `plannedDay` and `plannedAt` tell where it stands on the reader's calendar.
 *
 * **Money** has both, too: the moment, and the `day` that it was for the business then, which is what people read. A
 * receipt is dated by a day alone.
 *
 * The formatters of `dateTime.ts` take both, and tell of a moment the reader's day.
 */
export type Day = string & { readonly __day: never }

const twoDigits = (part: number) => String(part).padStart(2, '0')

// Calendar days

export const isDay = (text: string): text is Day =>
  /^\d{4}-\d\d-\d\d$/.test(text) && dayOf(atNoon(text as Day)) === text

const lastSeen = shallowRef<Day>()
export const lookWhichDay = () => (lastSeen.value = dayOf(new Date()))

/** What is drawn or worked out by it follows it: pages stay open overnight. */
export const today = () => {
  void lastSeen.value
  return dayOf(new Date())
}

export const dayAfter = (day: Day, days = 1) => dayOf(addDays(atNoon(day), days))

/** 25, of the 25th of December. */
export const dayOfMonth = (day: Day) => Number(day.slice(-2))

/** Seven days from Monday, in every language. */
export const weekOf = (day: Day) => {
  const monday = dayAfter(day, -((atNoon(day).getDay() + 6) % 7))
  return Array.from({ length: 7 }, (_, index) => dayAfter(monday, index))
}

/** Birthdays, measurements and receipts are stored by their day in Greenwich, and read back there. */
export const storedDay = (date?: Date | null) => {
  const isKnown = date && !Number.isNaN(date.getTime())
  return isKnown ? (dayInGreenwich(date) as Day) : undefined
}
export const dayToStore = (day: Day) => new Date(`${day}T00:00Z`)

// Moments

/** The day on which the moment falls where the reader is; none for a moment that is not known. */
export function dayOf(moment: Date): Day
export function dayOf(moment?: Date | null): Day | undefined
export function dayOf(moment?: Date | null) {
  if (!moment) return undefined
  const year = String(moment.getFullYear()).padStart(4, '0')
  return `${year}-${twoDigits(moment.getMonth() + 1)}-${twoDigits(moment.getDate())}`
}

/** The card provider counts moments in seconds. */
export const fromSeconds = (seconds?: number | null) => (seconds ? new Date(seconds * 1000) : undefined)

/** The moment that stands for a day on a calendar: noon exists on every day, in every time zone. */
export const atNoon = (day: Day) => {
  const [year, month, date] = day.split('-').map(Number)
  return new Date(year!, month! - 1, date, 12)
}

interface Planned {
  readonly day?: string
  readonly date: Date
}
/** What is planned for a day lies at its noon, wherever that is read; the rest has its hour. */
export const plannedAt = ({ day, date }: Planned) => (day ? atNoon(day as Day) : date)
export const plannedDay = ({ day, date }: Planned) => (day as Day | undefined) ?? dayOf(date)

/** The moment at which it is HH:mm on that day. */
export const atTime = (day: Day, time: string) => {
  const moment = atNoon(day)
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  moment.setHours(hours, minutes)
  return moment
}

/** The moment at which a day begins where the reader is. */
export const startOfDay = (day: Day) => {
  const start = atNoon(day)
  start.setHours(0, 0, 0, 0)
  return start
}

/** The last moment of a day where the reader is. */
export const endOfDay = (day: Day) => new Date(+startOfDay(dayAfter(day)) - 1)

/** The same time of day, so many days later, whatever the clocks do meanwhile. */
export const addDays = (moment: Date | number | string, days: number) => {
  const moved = new Date(moment)
  moved.setDate(moved.getDate() + days)
  return moved
}
