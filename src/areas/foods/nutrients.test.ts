import { expect, it } from 'vitest'
import { setLanguage } from '@/i18n'
import { mealSummary, percentageCurrent, percentageMeal, portionsOf, type Macro } from './nutrients'

const MACROS: Macro[] = ['carbs', 'protein', 'fat']

it.each([
  [{ carbs: 10, protein: 5, fat: 2, energy: 78 }, [51, 26, 23]],
  [{ carbs: '10', protein: '5.0', fat: '2', energy: '78' }, [51, 26, 23]],
  [{ carbs: 5, energy: 0 }, [0, 0, 0]],
  [{ carbs: '', protein: 'much', energy: 100 }, [0, 0, 0]],
])('calculates the share of each nutrient in the energy of %o', (values, shares) => {
  const food = { name: 'Food', ...values }
  expect(MACROS.map(macro => percentageCurrent(food, macro))).toEqual(shares)
})

it('adds up the foods of a meal, also with missing values and numbers stored as text', () => {
  const foods = [{ fat: 12.345, carbs: '10', energy: 52 }, { fat: '0.001', protein: 5, energy: '' }, {}]
  const summary = mealSummary(foods.map(valuesQuantity => ({ valuesQuantity }) as never))
  expect(summary).toEqual({ totalFat: 12.35, totalCarbs: 10, totalProtein: 5, totalFiber: 0, totalKcal: 52 })
  expect(MACROS.map(macro => percentageMeal(summary, macro))).toEqual([37, 18, 45])
  expect(percentageMeal(mealSummary([]), 'fat')).toBe(0)
})

it('returns measures in the language of the user, or those stored without a language', () => {
  const [cup, taza] = ['Cup', 'Taza'].map(optionName => [{ optionName, optionValue: 200 }])
  setLanguage('en')
  expect(portionsOf({ options: { en: cup!, default: taza! } })).toBe(cup)
  expect(portionsOf({ options: { es: taza!, default: taza! } })).toBe(taza)
  expect(portionsOf({ options: taza! })).toBe(taza)
  expect(portionsOf({})).toEqual([])
})
