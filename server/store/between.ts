import { storedDay } from '@/both/days'
import type { Selector } from '@/both/selector/types'

/**
 * What stands on a calendar from one moment until another, its end itself outside; without a start, all. What is
 * planned for a day has no moment of its own: between two midnights of a page, wherever it is, the dates in Greenwich
 * name all its days, and at most one more at either end.
 */
export function between(from?: Date, until?: Date): Selector {
  if (!from) return {}
  const day = { $gte: storedDay(from), ...(until && { $lte: storedDay(until) }) }
  const date = { $gte: from, ...(until && { $lt: until }) }
  return { $and: [{ $or: [{ day }, { day: null, date }] }] }
}
