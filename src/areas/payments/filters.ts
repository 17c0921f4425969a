import type { Day } from '@/core/helpers/days'

export type Span = readonly [lowest: number, highest: number]

/** The filter of a list of payments. */
export interface MoneyFilter<Choice extends string = string> {
  from?: Day
  to?: Day
  /** The range selected with the slider. */
  amounts: Span
  /** The selected types or states. An empty list means all. */
  choices: Choice[]
}

/**
 * Converts the range of the slider to limits. `ends` are the lowest and highest value of the slider: a handle at one of
 * them sets no limit, so the list also contains amounts beyond it.
 */
export const limitsOf = ([lowest, highest]: Span, ends: Span) => ({
  lowest: lowest > ends[0] ? lowest : undefined,
  highest: highest < ends[1] ? highest : undefined,
})
