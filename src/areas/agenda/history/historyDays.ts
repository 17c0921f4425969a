import type { SessionActivity } from '@/both/contract/agendaItems'
import { dayAfter, dayOf, type Day } from '@/core/helpers/days'

interface LoadedPeriod {
  since: Day | undefined
  until: Day | undefined
  /** Whether all matching entries are loaded. */
  isComplete: boolean
}

export interface HistoryDay {
  day: Day
  /**
   * Only for a row that stands for several days without entries: the first of these days. `day` is the last of them.
   */
  since?: Day
  entries: SessionActivity[]
}

/** A period without entries is shown as a single row if it is longer than this many days. */
const MAX_EMPTY_ROWS = 14

/** Returns the days without entries from `day` back to `since`. */
const emptyDays = (day: Day, since: Day): HistoryDay[] => {
  if (since > day) return []
  if (since < dayAfter(day, 1 - MAX_EMPTY_ROWS)) return [{ day, since, entries: [] }]
  return [{ day, entries: [] }, ...emptyDays(dayAfter(day, -1), since)]
}

/**
 * Groups the entries by day, newest first, and adds the days without entries. Days before the oldest entry are only
 * added if all entries are loaded and the user has chosen a first day.
 */
export const historyDays = (
  entries: readonly SessionActivity[],
  { since, until, isComplete }: LoadedPeriod,
) => {
  const byDay = new Map<Day, SessionActivity[]>()
  for (const entry of entries) {
    const day = dayOf(entry.createdAt)
    byDay.set(day, [...(byDay.get(day) ?? []), entry])
  }
  const daysWithEntries = [...byDay.keys()].sort().reverse()
  const [last, first] = [daysWithEntries[0], daysWithEntries.at(-1)]
  if (!first || !last) return []
  let next = until ?? last
  const days = daysWithEntries.flatMap((day): HistoryDay[] => {
    const before = emptyDays(next, dayAfter(day))
    next = dayAfter(day, -1)
    return [...before, { day, entries: byDay.get(day)! }]
  })
  return isComplete && since ? [...days, ...emptyDays(next, since)] : days
}
