import { storedDay } from '@/both/days'
import type { Selector } from '@/both/selector/types'

/**
 * Returns a selector for calendar items from one time until another; `until` itself is excluded. Without `from`, it
 * selects all items. Items that are planned for a whole day have a `day`, which is compared with the UTC dates of
 * `from` and `until`. If these are midnights in any time zone, the result contains all the right days, and at most one
 * day too many at either end.
 */
export function between(from?: Date, until?: Date): Selector {
  if (!from) return {}
  const day = { $gte: storedDay(from), ...(until && { $lte: storedDay(until) }) }
  const date = { $gte: from, ...(until && { $lt: until }) }
  return { $and: [{ $or: [{ day }, { day: null, date }] }] }
}
