const DAY = 24 * 3_600_000

/** Of days as `2027-01-31`, which are the same everywhere. */
export const daysAfter = (day: string, days: number) =>
  new Date(Date.parse(day) + days * DAY).toISOString().slice(0, 10)
