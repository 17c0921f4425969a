import { expect, it } from 'vitest'
import { typedFigure, typedNumber } from './figures'

it.each([
  ['22,5', '22.5'],
  ['22.', '22.'],
  ['-20', ''],
  ['9999999999', '99999'],
  ['8 reps', '8'],
  ['1.2.3', '1.2'],
  ['<b>', ''],
])('takes %s for the number %s', (text, number) => {
  expect(typedNumber(text)).toBe(number)
})

it('takes a weight below zero, as of a machine that helps', () => {
  expect(typedNumber('-20', true)).toBe('-20')
})

it('leaves a comma where it was typed', () => {
  expect(['40,5', '40.5', '40,5kg'].map(text => typedFigure(text))).toEqual(['40,5', '40.5', '40,5'])
})
