import { expect, it } from 'vitest'
import {
  goalsOf,
  progressOf,
  targetByGrams,
  targetByPercent,
  withGrams,
  withPercent,
  type Goals,
} from './goals'

const BEFORE = { protein: 120, carbs: 250, fat: 70, energy: 2110 }
const type = (goals: Goals, values: Partial<Goals['percent']>) =>
  Object.entries(values).reduce((typed, [macro, text]) => withPercent(typed, macro as 'fat', text), goals)

it('converts percentages to grams, and rejects percentages that do not add up to 100', () => {
  const goals = { ...goalsOf(BEFORE), kcal: '2000' }
  const target = (protein: string, carbs: string, fat: string) =>
    targetByPercent(BEFORE, type(goals, { protein, carbs, fat }))
  expect(target('30', '40', '30')).toMatchObject({ protein: 150, carbs: 200, fat: 66.67, energy: 2000 })
  expect(target('33.1', '33.2', '33.7')).toMatchObject({ protein: 165.5, carbs: 166, fat: 74.89 })
  expect(target('30', '40', '20')).toBeUndefined()
})

it('keeps the exact values of nutrients that the user has not changed', () => {
  const before = { protein: 117, carbs: 117.3, fat: 53.2, energy: 1416 }
  const opened = goalsOf(before)
  expect(Object.values(opened.percent).reduce((sum, percent) => sum + Number(percent), 0)).toBe(100)
  const uneven = { protein: 100, carbs: 107, fat: 52.5 }
  expect(targetByPercent(uneven, goalsOf(uneven))).toBe(uneven)
  expect(targetByGrams(before, opened)).toBe(before)
  // If only the energy changes, each nutrient keeps its exact share.
  expect(targetByPercent(BEFORE, { ...goalsOf(BEFORE), kcal: '1055' })).toMatchObject({
    protein: 60,
    carbs: 125,
    fat: 35,
  })
})

it('calculates energy and percentages from the typed grams', () => {
  const typed = (['protein', 'carbs', 'fat'] as const).reduce(
    (goals, macro) => withGrams(goals, macro, { protein: '150', carbs: '200', fat: '66.67' }[macro]),
    goalsOf(BEFORE),
  )
  expect(typed.percent).toEqual({ protein: '30', carbs: '40', fat: '30' })
  expect(targetByGrams(BEFORE, typed)).toMatchObject({ energy: 2000, fat: '66.67', proteinPercent: '30' })
})

it.each([
  [50, 50, 100, false],
  [50, 40, 125, true],
  [12.5, 0, undefined, false],
])('compares a total of %d with a target of %d', (total, target, percentage, isOver) => {
  expect(progressOf(total, target)).toEqual({ percentage, isOver })
})
