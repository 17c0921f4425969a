import type { Selector } from '@/both/selector/types'

/** Whose date lies in a stretch of time, its end itself outside; without a start, all. */
export const between = (from?: Date, until?: Date): Selector => ({
  ...(from && { $and: [{ date: { $gte: from } }, ...(until ? [{ date: { $lt: until } }] : [])] }),
})
