import { expect, it, test } from 'vitest'
import { answersOf, isRight, valuesOfLink } from './answers'
import { tagsIn } from './query'
import { stepsOf } from './steps'

const typed = (fields: object) => ({ ...valuesOfLink({ email: '', name: '', surname: '' }), ...fields })

test.each([
  ['0', false],
  ['701', false],
  ['80.55', true],
  ['80.555', false],
  ['-1', false],
  ['', false],
  ['80.', false],
])('a weight of "%s" is taken: %s', (weight, expected) => {
  expect(isRight('weight', typed({ weight }))).toBe(expected)
})

test.each([
  ['16', false],
  ['0.2', false],
  ['1.75', true],
  ['175', true],
  ['1750', false],
])('a height of "%s" is taken: %s', (height, expected) => {
  expect(isRight('height', typed({ height }))).toBe(expected)
})

it.each([
  ['1.68', '168'],
  ['168.5', '168.5'],
  ['0', '0'],
])('a height of "%s" is %s cm', (height, expected) => {
  const about = { originURL: '', idSession: '', lang: 'es' } as const
  expect(answersOf(typed({ height }), ['height'], about).height).toBe(expected)
})

it('asks what the professional wants to know, and no goal where none is offered', () => {
  const names = (questions?: Parameters<typeof stepsOf>[0]) => stepsOf(questions).map(({ name }) => name)
  const fewest = ['account', 'gender', 'age', 'health1', 'health2', 'health3']
  expect(names()).toEqual(fewest)
  expect(names({ askObjective: true })).toEqual(fewest)
  expect(names({ askObjective: true, objective2: 'Correr', askHeight: true })).toHaveLength(8)
})

it('reads the tags of a link as a list only', () => {
  expect(tagsIn({ 'tags[0]': 'online', 'tags[1]': 'vip' })).toEqual(['online', 'vip'])
  expect(tagsIn({ tags: ['online', 'vip'] })).toEqual(['online', 'vip'])
  expect(tagsIn({ tags: 'online' })).toBeUndefined()
})
