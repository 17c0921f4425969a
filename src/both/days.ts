const DAY = 24 * 3_600_000

/** Returns the day of a stored date that stands for a whole day. Such dates are midnight or noon in UTC. */
export const storedDay = (date: Date) => date.toISOString().slice(0, 10)

/** Adds days to a day such as `2027-01-31`. */
export const daysAfter = (day: string, days: number) =>
  new Date(Date.parse(day) + days * DAY).toISOString().slice(0, 10)

/** Returns the number of days from `start` to `end`. Negative if `end` is the earlier day. */
export const daysBetween = (start: string, end: string) => (Date.parse(end) - Date.parse(start)) / DAY

/**
 * Adds months to a day. `dayOfMonth` sets another day of the month for the result. If the month is too short, returns
 * the last day of the month.
 */
export const monthsAfter = <D extends string>(
  day: D,
  months: number,
  dayOfMonth = new Date(day).getUTCDate(),
) => {
  const [year, month] = day.split('-').map(Number) as [number, number]
  const last = new Date(Date.UTC(year, month + months, 0)).getUTCDate()
  return new Date(Date.UTC(year, month - 1 + months, Math.min(dayOfMonth, last)))
    .toISOString()
    .slice(0, 10) as D
}

/**
 * Returns the number of months between two days. Ignores the day of the month: from January 31 to February 1 is one
 * month.
 */
export const monthsApart = (from: string, to: string) => {
  const monthOf = (day: string) => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7))
  return monthOf(to) - monthOf(from)
}
