import { describe, expect, it } from 'vitest'
import { calculateReps, calculateRm } from './oneRepetitionMaximum'

describe('one-repetition maximum', () => {
  const loadsOf = (weight: number, repetitions: number) =>
    calculateRm({ weight, repetitions }).map(({ result }) => result)

  it.each([
    [100, 5, [112, 106, 101, 95, 90, 84, 78, 73, 67, 62, 56, 50, 45, 39, 34, 28, 22, 17, 11, 6]],
    [10, 1, [10, 10, 9, 8, 8, 7, 7, 6, 6, 5, 5, 4, 4, 3, 3, 2, 2, 1, 1, 0]],
    [100, 36, []],
    [100, 50, []],
  ])('returns the weights for %s kg lifted %s times', (weight, repetitions, loads) =>
    expect(loadsOf(weight, repetitions)).toEqual(loads),
  )

  it('returns the weights for one to twenty repetitions', () => {
    const loads = [112, 109, 106, 103, 100, 96, 93, 90, 87, 84, 81, 78, 75, 72, 68, 65, 62, 59, 56, 53]
    expect(calculateReps(112)).toEqual(loads)
  })

  it('returns no weights if a number is missing', () => expect(calculateRm({ weight: 100 })).toEqual([]))
})
