/** From here on Brzycki's formula gives absurd weights, and then negative ones. */
export const TOO_MANY_REPETITIONS = 36

const shareFor = (repetitions: number) => 1.0278 - 0.0278 * repetitions

export interface Load {
  percent: number
  result: number
  /** The maximum itself. */
  active: boolean
}

/** What can be lifted at 100 %, 95 % and so on down to 5 % of the maximum; nothing where there is none. */
export const calculateRm = ({ weight, repetitions }: { weight?: number; repetitions?: number }): Load[] => {
  if (weight === undefined || repetitions === undefined || repetitions >= TOO_MANY_REPETITIONS) return []
  const maximum = Math.trunc(weight / shareFor(repetitions))
  const loads: Load[] = []
  // Subtracted step by step: exact halves then round as they always have.
  for (let share = 1; share >= 0; share -= 0.05) {
    loads.push({
      percent: Math.round(share * 100),
      result: Math.round(share * maximum),
      active: !loads.length,
    })
  }
  return loads
}

/** What can be lifted once, twice and so on up to twenty times. */
export const calculateReps = (maximum: number) =>
  Array.from({ length: 20 }, (_, at) => Math.round(shareFor(at + 1) * maximum))
