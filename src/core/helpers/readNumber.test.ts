import { expect, it } from 'vitest'
import type { Bounds } from '@/both/bounds'
import { readNumber, readFraction, type Reading } from './readNumber'

const MONEY = { max: 999_999.99, decimals: 2 }
const WEIGHT = { min: 1, max: 500, decimals: 2 }
const KCAL = { max: 10_000, decimals: 1 }
const KILOMETRES = { max: 1000, decimals: 3 }
const DAYS = { min: 1, max: 3650 }

type Case = [typed: string, bounds: Bounds, spanish: Reading, english?: Reading]
const CASES: Case[] = [
  ['', MONEY, {}],
  ['1,50', MONEY, { number: 1.5 }],
  ['1.50', MONEY, { number: 1.5 }],
  ['1.200,50', MONEY, { number: 1200.5 }],
  ['1,200.50', MONEY, { number: 1200.5 }],
  ['1.234.567', { max: 1e9 }, { number: 1_234_567 }],
  ['72,5', WEIGHT, { number: 72.5 }],
  ['72.5', WEIGHT, { number: 72.5 }],
  ['72´5', WEIGHT, { number: 72.5 }],
  ['.5', MONEY, { number: 0.5 }],
  ['0.500', MONEY, { number: 0.5 }],
  ['22,', MONEY, { number: 22 }],
  ['10 000 €', MONEY, { number: 10_000 }],

  // One separator, followed by three digits.
  ['1.800', KCAL, { number: 1800 }, { number: 1800, fault: 'DOUBTFUL' }],
  ['1,800', KCAL, { number: 1800, fault: 'DOUBTFUL' }, { number: 1800 }],
  ['72.500', WEIGHT, { number: 72.5, fault: 'DOUBTFUL' }, { number: 72.5 }],
  ['72,500', WEIGHT, { number: 72.5 }, { number: 72.5, fault: 'DOUBTFUL' }],
  ['2.600', KILOMETRES, { number: 2.6, fault: 'DOUBTFUL' }, { number: 2.6 }],
  ['0,125', KILOMETRES, { number: 0.125 }],
  ['1,234', { max: 1e6, decimals: 3 }, { number: 1.234 }, { number: 1234 }],

  ['-20', MONEY, { number: -20, fault: 'LOW' }],
  ['-20', { min: -100, max: 100 }, { number: -20 }],
  ['99999999', WEIGHT, { number: 99_999_999, fault: 'HIGH' }],
  ['1,5', DAYS, { number: 1.5, fault: 'PRECISE' }],
  ['1.2345', MONEY, { number: 1.2345, fault: 'PRECISE' }],
  ['8-10', DAYS, { fault: 'UNREADABLE' }],
  ['1.2.3', MONEY, { fault: 'UNREADABLE' }],
  ['10k', MONEY, { fault: 'UNREADABLE' }],
  ['-', MONEY, { fault: 'UNREADABLE' }],
]

it.each(CASES)('reads "%s" within %o', (typed, bounds, spanish, english = spanish) => {
  expect(readNumber(typed, 'es', bounds)).toEqual(spanish)
  expect(readNumber(typed, 'en', bounds)).toEqual(english)
})

it('reads fractions', () => {
  expect(['1/2', '1 3/4', '1/3', '1/0', '1/', '1,5'].map(readFraction)).toEqual([
    0.5,
    1.75,
    0.333,
    ...Array(3),
  ])
})
