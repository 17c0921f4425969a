import { expect, it } from 'vitest'
import { typedFigure, typedNumber, typedParts } from './figures'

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

it('reads parts of a measure, letter by letter', () => {
  const numbers = (text: string) => [...text].map((_, at) => typedParts(text.slice(0, at + 1))?.number)
  expect(numbers('1/2')).toEqual([undefined, '1', '0.5'])
  expect(numbers('1 3/4')).toEqual([undefined, '1', '1', '1', '1.75'])
  expect(['1,5', '100 g', '1/0', '/2'].map(text => typedParts(text)?.number)).toEqual([
    ...[undefined, undefined],
    ...['1', undefined],
  ])
})
