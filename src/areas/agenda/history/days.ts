import type { SessionActivity } from '@/both/contract/agendaItems'
import { dayAfter, dayOf, type Day } from '@/core/helpers/days'

interface Window {
  since: Day | undefined
  until: Day | undefined
  /** Everything that matches is at hand. */
  isWhole: boolean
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
  const known = [...byDay.keys()].sort()
  const [first, last] = [known[0], known.at(-1)]
  if (!first || !last) return []
  const oldest = (isWhole && since) || first
  const days = []
  for (let day = until ?? last; day >= oldest; day = dayAfter(day, -1))
    days.push({ day, entries: byDay.get(day) ?? [] })
  return days
}
