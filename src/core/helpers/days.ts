/** A calendar day, as YYYY-MM-DD: the same day wherever it is read. */
export type Day = string & { readonly __day: never }

const twoDigits = (part: number) => String(part).padStart(2, '0')

/** The local calendar day of a moment. */
export const dayOf = (date: Date) => {
  const year = String(date.getFullYear()).padStart(4, '0')
  return `${year}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}` as Day
}

/** How a day is stored: noon exists on every day, in every time zone. */
export const atNoon = (day: Day) => {
  const [year, month, date] = day.split('-').map(Number)
  return new Date(year!, month! - 1, date, 12)
}

export const today = () => dayOf(new Date())
/** Counts calendar days, so that a change of the clock moves nothing. */
export const dayAfter = (day: Day, days = 1) => {
  const date = atNoon(day)
  date.setDate(date.getDate() + days)
  return dayOf(date)
}

export const isDay = (text: string): text is Day =>
  /^\d{4}-\d\d-\d\d$/.test(text) && dayOf(atNoon(text as Day)) === text

/** Seven days from Monday. */
export const weekOf = (day: Day) => {
  const monday = dayAfter(day, -((atNoon(day).getDay() + 6) % 7))
  return Array.from({ length: 7 }, (_, index) => dayAfter(monday, index))
}

/** The same local time of day, so many calendar days later. */
export const addDays = (date: Date | number | string, days: number) => {
  const moved = new Date(date)
  moved.setDate(moved.getDate() + days)
  return moved
}
