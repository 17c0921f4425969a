import type { Day } from '@/core/helpers/days'

export type Span = readonly [lowest: number, highest: number]

/** What the lists of money are narrowed by. */
export interface MoneyFilter<Choice extends string = string> {
  from?: Day
  to?: Day
  /** Between the handles of a slider. */
  amounts: Span
  /** None stands for all. */
  choices: Choice[]
}

/** A handle at its end sets no limit. */
export const limitsOf = ([lowest, highest]: Span, ends: Span) => ({
  lowest: lowest > ends[0] ? lowest : undefined,
  highest: highest < ends[1] ? highest : undefined,
})
