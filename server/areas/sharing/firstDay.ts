import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'

const YEAR = 366 * 86_400_000

/**
 * Returns the day of `date` on the caller's clock, such as 2027-01-31. `offset`: how many minutes this clock is behind
 * UTC. Throws if `date` is more than a year ago.
 */
export function firstDay(date: Date, offset: number) {
  const isLongPast = now().getTime() - date.getTime() > YEAR
  if (isLongPast) return refuse('tooEarly')
  return new Date(date.getTime() - offset * 60_000).toISOString().slice(0, 10)
}
