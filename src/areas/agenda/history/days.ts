import type { SessionActivity } from '@/both/contract/agendaItems'
import { dayAfter, dayOf, type Day } from '@/core/helpers/days'

interface Window {
  since: Day | undefined
  until: Day | undefined
  /** Everything that matches is at hand. */
  isWhole: boolean
}

export interface HistoryDay {
  day: Day
  /** The first of several days on which nothing has happened; `day` is the last. */
  since?: Day
  entries: SessionActivity[]
}

/** A longer time without any entry is told as one. */
const MOST_EMPTY = 14

const emptyDays = (day: Day, since: Day): HistoryDay[] => {
  if (since > day) return []
  if (since < dayAfter(day, 1 - MOST_EMPTY)) return [{ day, since, entries: [] }]
  return [{ day, entries: [] }, ...emptyDays(dayAfter(day, -1), since)]
}

/**
 * The days of the window, the newest first, each with its entries. Where more is to come, or no day was chosen, they
 * end with the oldest entry at hand: no day must look empty because its entries have not arrived.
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
