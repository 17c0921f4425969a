import type { Day } from '@/core/helpers/days'

export type AmountRange = readonly [lowest: number, highest: number]

/** The filter of a list of payments. */
export interface MoneyFilter<Choice extends string = string> {
  from?: Day
  to?: Day
  /** The range selected with the slider. */
  amounts: AmountRange
  /** The selected types or states. An empty list means all. */
  choices: Choice[]
}

/** Converts the selected range to limits. A slider handle at the end of the slider means that there is no limit. */
export const limitsOf = ([lowest, highest]: AmountRange, sliderRange: AmountRange) => ({
  lowest: lowest > sliderRange[0] ? lowest : undefined,
  highest: highest < sliderRange[1] ? highest : undefined,
})
