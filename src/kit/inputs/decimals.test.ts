import { expect, it } from 'vitest'
import { cleanDecimal, isDecimal } from './decimals'

it.each([
  ['72,5', '72.5', true],
  ['72´5', '72.5', true],
  ['-3,5', '-3.5', true],
  ['1a2 kg', '12', true],
  ['7-2', '72', true],
  ['.5', '.5', true],
  ['', '', true],
  ['1.200,5', '1.200.5', false],
  ['-', '-', false],
])('takes "%s" for %s', (typed, clean, isNumber) => {
  expect([cleanDecimal(typed), isDecimal(cleanDecimal(typed))]).toEqual([clean, isNumber])
})
