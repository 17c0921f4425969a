import { expect, it } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { BODY_WEIGHT } from '@/both/storedWords'
import { bodyOf, dailyNeeds, restingNeeds } from './energyNeeds'

const NOW = Date.UTC(2026, 0, 15)
const YEAR = 31_557_600_000
const someone = (gender: string, height: string, weight: string | undefined, age: number) =>
  ({
    personalData: { gender, birthdate: new Date(NOW - age * YEAR) },
    evolution: {
      height,
      // The weight has to be found by its id, not by its position.
      metrics: [{ id: 'waist', current: '90' }, ...(weight ? [{ id: BODY_WEIGHT, current: weight }] : [])],
    },
  }) as unknown as Client

it.each([
  ['woman', '165', '60', 30, 1322, '1', 1455],
  ['female', '165', '60', 30, 1322, '4', 2017],
  ['male', '180', '80', 40, 1732, '3', 2685],
  ['man', '170', '70', 0, 1767, '1', 2120],
] as const)(
  'calculates the energy needs of a %s of %s cm and %s kg',
  (gender, height, weight, age, resting, level, daily) => {
    const body = bodyOf(someone(gender, height, weight, age), NOW)!
    expect([restingNeeds(body), dailyNeeds(body, level)]).toEqual([resting, daily])
  },
)

it('calculates nothing if gender, height or weight is unknown', () => {
  const unknown = [
    someone('other', '165', '60', 30),
    someone('woman', '', '60', 30),
    someone('woman', '165', undefined, 30),
  ]
  expect(unknown.map(client => bodyOf(client, NOW))).toEqual([undefined, undefined, undefined])
})
