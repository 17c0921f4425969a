import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'

const YEAR = 366 * 86_400_000

/** The day on which a moment falls where the clocks show so many minutes less than those of Greenwich. */
export function firstDay(date: Date, offset: number) {
  const isLongPast = now().getTime() - date.getTime() > YEAR
  if (isLongPast) return refuse('tooEarly', 'Elige una fecha de los últimos doce meses o una futura.')
  return new Date(date.getTime() - offset * 60_000).toISOString().slice(0, 10)
}
