/**
 * Estimates the weight that a client can lift exactly once, the one-repetition maximum, with Brzycki's formula. The
 * input is a lower weight, and how many times the client can lift it.
 */

/** The formula returns useless results for this many repetitions or more. */
export const TOO_MANY_REPETITIONS = 36

/** Returns the share of the one-repetition maximum that can be lifted `repetitions` times. */
const shareFor = (repetitions: number) => 1.0278 - 0.0278 * repetitions

export interface Load {
  percent: number
  result: number
  /** True for the one-repetition maximum itself (100 %). */
  active: boolean
}

/**
 * Returns the weights for 100 %, 95 % and so on down to 5 % of the one-repetition maximum. The list is empty if a value
 * is missing or there are too many repetitions.
 */
export const calculateRm = ({ weight, repetitions }: { weight?: number; repetitions?: number }): Load[] => {
  if (weight === undefined || repetitions === undefined || repetitions >= TOO_MANY_REPETITIONS) return []
  const maximum = Math.trunc(weight / shareFor(repetitions))
  const loads: Load[] = []
  // Do not replace the subtraction by a multiplication: some weights would be rounded differently.
  for (let share = 1; share >= 0; share -= 0.05) {
    loads.push({
      percent: Math.round(share * 100),
      result: Math.round(share * maximum),
      active: !loads.length,
    })
  }
  return loads
}

/** Returns the weights that can be lifted once, twice and so on, up to 20 times. */
export const calculateReps = (maximum: number) =>
  Array.from({ length: 20 }, (_, at) => Math.round(shareFor(at + 1) * maximum))
