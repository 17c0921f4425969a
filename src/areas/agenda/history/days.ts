import type { SessionActivity } from '@/both/contract/agendaItems'
import { dayAfter, dayOf, type Day } from '@/core/helpers/days'

interface Window {
  since: Day | undefined
  until: Day | undefined
  /** Whether all matching entries are loaded. */
  isWhole: boolean
}

export interface HistoryDay {
  day: Day
  /** The first day of a period without entries; `day` is its last day. */
  since?: Day
  entries: SessionActivity[]
}

/** A period without entries is shown as a single row if it is longer than this many days. */
const MOST_EMPTY = 14

/** Returns the days without entries from `day` back to `since`. */
const emptyDays = (day: Day, since: Day): HistoryDay[] => {
  if (since > day) return []
  if (since < dayAfter(day, 1 - MOST_EMPTY)) return [{ day, since, entries: [] }]
  return [{ day, entries: [] }, ...emptyDays(dayAfter(day, -1), since)]
}

/**
 * Groups the entries by day, newest first, and adds the days without entries.
 * If more entries can be loaded, or no first day is chosen, the list ends at the oldest loaded entry. Earlier days
 * would look empty only because their entries are not loaded.
 */
export const historyDays = (entries: readonly SessionActivity[], { since, until, isWhole }: Window) => {
  const byDay = new Map<Day, SessionActivity[]>()
  for (const entry of entries) {
    const day = dayOf(entry.createdAt)
    byDay.set(day, [...(byDay.get(day) ?? []), entry])
  }
  const known = [...byDay.keys()].sort().reverse()
  const [last, first] = [known[0], known.at(-1)]
  if (!first || !last) return []
  let next = until ?? last
  const days = known.flatMap((day): HistoryDay[] => {
    const before = emptyDays(next, dayAfter(day))
    next = dayAfter(day, -1)
    return [...before, { day, entries: byDay.get(day)! }]
  })
  return isWhole && since ? [...days, ...emptyDays(next, since)] : days
}
