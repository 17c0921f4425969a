import { expect, it } from 'vitest'
import type { FoodInMeal, Meal } from '@/both/contract/nutritionPlans'
import { mealsIn, newOption, optionsOf, toEditablePlan, recipesIn, shownOption } from '@/both/nutrition'
import { setLanguage } from '@/i18n'
import { alternativesIn, amountText, amountWithGrams, chooseOption, withChosenOptions } from './amounts'
import { measureFor } from './units'

const food = (name: string, more: Partial<FoodInMeal> = {}, quantity: number | string = 100): FoodInMeal => ({
  _id: name,
  name,
  type: 'specific',
  valuesQuantity: { quantity },
  ...more,
})
const meal = (mealId: number, ...option: Meal['option']): Meal => ({
  mealId,
  mealName: `${mealId}`,
  selectedOption: 0,
  option,
})

it.each([
  [food('Arroz', {}, '150'), '150\u00a0g'],
  [food('Arroz', { measure: { name: 'gramos', value: 'grams' } }, 150.5), '150,5\u00a0g'],
  [food('Pan', { measure: { name: 'rebanadas', value: 30 } }, 2), '2\u00a0rebanadas'],
  [food('Pan', { measure: { name: 'Rebanada', value: 30 } }, 1), '1\u00a0Rebanada'],
  [food('Aceitunas', { measure: { name: 'Unidad', value: 5 } }, '4'), '4\u00a0Unidades'],
])('formats the quantity of a food with its unit', (one, text) => expect(amountText(one)).toBe(text))

it('shows clients the weight of measures such as slices', () => {
  const bread = food('Pan', { measure: { name: 'rebanadas', value: 35 } }, '1,5')
  const banana = food('Plátano', { measure: { name: 'Unidad', value: 120 } }, '0.333')
  expect([bread, banana, food('Arroz')].map(amountWithGrams)).toEqual([
    '1,5\u00a0rebanadas (52,5\u00a0g)',
    '0,33\u00a0Unidades (40\u00a0g)',
    '100\u00a0g',
  ])
})

it('lists alternatives and recipes of all options, and selects the chosen option', () => {
  setLanguage('es')
  const chicken = (quantity: number) =>
    food(
      'Pollo',
      {
        type: 'generic',
        options: {
          default: [{ optionName: 'Turkey', optionValue: 80 }],
          es: [{ optionName: 'Pavo', optionValue: '80' }],
        },
      },
      quantity,
    )
  const rice = food('Arroz', { type: 'generic', options: [{ optionName: 'Pasta', optionValue: 60 }] }, '75')
  const meals = [
    meal(
      1,
      { foodInTheMeal: [chicken(150), food('Aceite')], recipes: ['soup'] },
      { foodInTheMeal: [rice], recipes: ['', 'soup', 'cake'] },
    ),
  ]
  expect(alternativesIn(meals).map(({ alternatives }) => alternatives)).toEqual([
    ['Pavo: 120 g'],
    ['Pasta: 45 g'],
  ])
  expect(recipesIn(meals)).toEqual(['soup', 'cake'])
  const chosen = chooseOption({}, toEditablePlan({ meals }).meals[0]!, 1)
  expect(withChosenOptions(meals, chosen)[0]!.selectedOption).toBe(1)
  expect(meals[0]!.selectedOption).toBe(0)
  const known = optionsOf(meals[0]!)
  const changed = (option: Meal['option']) => withChosenOptions([{ ...meals[0]!, option }], chosen)[0]!
  expect(shownOption(changed([newOption(), ...known])), 'the option has moved').toEqual(known[1])
  expect(changed([known[0]!]).selectedOption, 'the option was deleted').toBe(0)
})

it.each([
  [0.5, 'Unidad', 'Unidades'],
  [2, 'Ración', 'Raciones'],
  [2, 'cucharada sopera', 'cucharadas soperas'],
  [3, 'Vaso de leche', 'Vasos de leche'],
  [1.5, 'Taza (cocida)', 'Tazas (cocida)'],
  [2, 'Thin slice', 'Thin slices'],
  [0.5, 'Glass', 'Glasses'],
  [4, 'Leaf of lettuce', 'Leaves of lettuce'],
  [1, 'Handful', 'Handful'],
  [2, 'chorrito', 'chorrito'],
  [2, 'Egg white', 'Egg white'],
])('for the amount %d, writes "%s" as "%s"', (amount, name, text) =>
  expect(measureFor(name, amount)).toBe(text),
)

it('translates meals, foods and measures to the language of the reader', () => {
  const measures = {
    en: [{ optionName: 'Slice', optionValue: 30 }],
    es: [{ optionName: 'Rebanada', optionValue: 30 }],
  }
  const bread = food('Bread', {
    names: { en: 'Bread', es: 'Pan', default: 'Pan' },
    options: measures,
    measure: { name: 'Slice', value: 30 },
  })
  const own = food('Granny’s bread', { measure: { name: 'Chunk', value: 30 } })
  const first = { ...meal(1, { foodInTheMeal: [bread, own], recipes: [] }), mealName: 'Meal 1' }
  const [{ mealName, option }] = mealsIn('es', [first]) as [Meal]
  expect(mealName).toBe('Comida 1')
  expect(option[0]!.foodInTheMeal.map(({ name, measure }) => [name, measure!.name])).toEqual([
    ['Pan', 'Rebanada'],
    ['Granny’s bread', 'Chunk'],
  ])
})
