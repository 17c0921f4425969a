import { storedDay } from '@/both/days'
import type { Selector } from '@/both/selector/types'

/**
 * Selects the calendar items at or after `from`, and before `until`. Without `from`, selects all items. If an item is
 * planned for a whole day, its `day` is compared with the UTC dates of `from` and `until`. The result can therefore
 * contain one day too many at the start and at the end.
 */
export function between(from?: Date, until?: Date): Selector {
  if (!from) return {}
  const day = { $gte: storedDay(from), ...(until && { $lte: storedDay(until) }) }
  const date = { $gte: from, ...(until && { $lt: until }) }
  return { $and: [{ $or: [{ day }, { day: null, date }] }] }
}
