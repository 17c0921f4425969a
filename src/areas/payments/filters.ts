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

/**
 * Converts the range of the slider to limits. `sliderRange` is the whole slider: a handle at one of its ends sets no
 * limit, so the list also contains amounts beyond this end.
 */
export const limitsOf = ([lowest, highest]: AmountRange, sliderRange: AmountRange) => ({
  lowest: lowest > sliderRange[0] ? lowest : undefined,
  highest: highest < sliderRange[1] ? highest : undefined,
})
