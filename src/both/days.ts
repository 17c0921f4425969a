const DAY = 24 * 3_600_000

/** The day of a date that stands for one: it is stored, and sent, as its midnight or noon in Greenwich. */
export const storedDay = (date: Date) => date.toISOString().slice(0, 10)

/** Of days as `2027-01-31`, which are the same everywhere. */
export const daysAfter = (day: string, days: number) =>
  new Date(Date.parse(day) + days * DAY).toISOString().slice(0, 10)

/** The same day so many months later, or a wanted one; the last one of a month that has fewer days. */
export const monthsAfter = <D extends string>(
  day: D,
  months: number,
  wanted = new Date(day).getUTCDate(),
) => {
  const [year, month] = day.split('-').map(Number) as [number, number]
  const last = new Date(Date.UTC(year, month + months, 0)).getUTCDate()
  return new Date(Date.UTC(year, month - 1 + months, Math.min(wanted, last))).toISOString().slice(0, 10) as D
}

/** From the 31st of January, February is one month away, and the 1st of February as well. */
export const monthsApart = (from: string, to: string) => {
  const monthOf = (day: string) => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7))
  return monthOf(to) - monthOf(from)
}
