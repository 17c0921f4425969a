import { expect, it, test } from 'vitest'
import { answersOf, isStepValid, valuesOfLink } from './answers'
import { tagsIn } from './query'
import { stepsOf } from './steps'

const typed = (fields: object) => ({ ...valuesOfLink({ email: '', name: '', surname: '' }), ...fields })

test.each([
  ['0', false],
  ['669', false],
  ['80.55', true],
  ['80.555', false],
  ['-1', false],
  ['', false],
  ['80.', false],
])('accepts a weight of "%s": %s', (weight, expected) => {
  expect(isStepValid('weight', typed({ weight }))).toBe(expected)
})

test.each([
  ['16', false],
  ['0.2', false],
  ['1.75', true],
  ['175', true],
  ['1750', false],
])('accepts a height of "%s": %s', (height, expected) => {
  expect(isStepValid('height', typed({ height }))).toBe(expected)
})

it.each([
  ['1.68', '168'],
  ['168.5', '168.5'],
  ['0', '0'],
])('sends a height of "%s" as %s cm', (height, expected) => {
  const about = { originURL: '', idSession: '', lang: 'es' } as const
  expect(answersOf(typed({ height }), ['height'], about).height).toBe(expected)
})

it('asks only the questions that the trainer has chosen, and no goal if none is defined', () => {
  const names = (questions?: Parameters<typeof stepsOf>[0]) => stepsOf(questions).map(({ name }) => name)
  const fewest = ['account', 'gender', 'age', 'health1', 'health2', 'health3']
  expect(names()).toEqual(fewest)
  expect(names({ askObjective: true })).toEqual(fewest)
  expect(names({ askObjective: true, objective2: 'Correr', askHeight: true })).toHaveLength(8)
})

it('reads the tags of a link only if they are a list', () => {
  expect(tagsIn({ 'tags[0]': 'online', 'tags[1]': 'vip' })).toEqual(['online', 'vip'])
  expect(tagsIn({ tags: ['online', 'vip'] })).toEqual(['online', 'vip'])
  expect(tagsIn({ tags: 'online' })).toBeUndefined()
})
