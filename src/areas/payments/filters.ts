import type { Day } from '@/core/helpers/days'

export type Span = readonly [lowest: number, highest: number]

/** The filters of lists of payments. */
export interface MoneyFilter<Choice extends string = string> {
  from?: Day
  to?: Day
  /** The range selected with the slider. */
  amounts: Span
  /** An empty list means all. */
  choices: Choice[]
}

/** Converts the range to limits. A handle at the end of the slider sets no limit. */
export const limitsOf = ([lowest, highest]: Span, ends: Span) => ({
  lowest: lowest > ends[0] ? lowest : undefined,
  highest: highest < ends[1] ? highest : undefined,
})
