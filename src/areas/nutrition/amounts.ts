import type { FoodInMeal, Meal, NutritionPlan } from '@/both/contract/nutritionPlans'
import { amountOf, gramsOf, isInGrams, optionsOf, shownOption, type Nutrient } from '@/both/nutrition'
import { selectByLang } from '@/core/helpers/lang'
import { formatNumber } from '@/core/helpers/numbers'
import { t } from '@/i18n'
import { measureFor } from './units'

/** "150 g", or "2 rebanadas" in a measure of the food. Of some, such as herbs, nobody says how much. */
export const amountText = ({ measure, valuesQuantity: { quantity } }: FoodInMeal) =>
  quantity === ''
    ? ''
    : `${formatNumber(quantity)}\u00a0${isInGrams(measure) ? 'g' : measureFor(measure!.name, amountOf(quantity))}`
/** A third of a banana is 40 g, not 39.96. */
const weighed = (grams: number) => Math.round(grams * 10) / 10
/** "2 rebanadas (70 g)": for whoever eats by it. */
export const amountWithGrams = (food: FoodInMeal) =>
  isInGrams(food.measure) || !amountText(food)
    ? amountText(food)
    : `${amountText(food)} (${formatNumber(weighed(gramsOf(food)))}\u00a0g)`

/** Of a whole plan. */
export const energyText = ({ valuesPlan }: Pick<NutritionPlan, 'valuesPlan'>) =>
  `${formatNumber(Math.round(amountOf(valuesPlan?.currentEnergy)))}\u00a0kcal`

/** Above the values of the foods. */
export const headingOf = (nutrient: Nutrient) =>
  ({
    energy: `${t('clients.clientside.nutrition.CALORIES')} (kcal)`,
    protein: `${t('library.nutrition.food.PROTEINS')} (g)`,
    carbs: `${t('clients.clientside.nutrition.CARBS')} (g)`,
    fat: `${t('library.nutrition.food.FATS')} (g)`,
    fiber: `${t('library.nutrition.food.FIBER')} (g)`,
  })[nutrient]
export const valueText = ({ valuesQuantity }: FoodInMeal, nutrient: Nutrient) =>
  formatNumber(valuesQuantity[nutrient] || 0)

/** The id of the option that is looked at, by the ids of the meals, where it is another one than the plan's. */
export type Chosen = Readonly<Record<number, string>>

/** An option that has been taken out of the plan since gives way to the plan's own. */
export const withChosen = (meals: readonly Meal[], chosen: Chosen): Meal[] =>
  meals.map(meal => {
    const at = optionsOf(meal).findIndex(({ id }) => id === chosen[meal.mealId])
    return at < 0 ? meal : { ...meal, selectedOption: at }
  })
export const choose = (chosen: Chosen, meal: Meal, option: number): Chosen => ({
  ...chosen,
  [meal.mealId]: optionsOf(meal)[option]!.id,
})

/** Without the other options. */
export const chosenAlone = (meals: readonly Meal[]): Meal[] =>
  meals.map(meal => {
    const shown = shownOption(meal)
    return { ...meal, option: shown ? [shown] : [], selectedOption: 0 }
  })

/** What is shown of a plan, whether it is the library's or a client's own. */
export type ShownPlan = Pick<NutritionPlan, 'name' | 'description' | 'meals' | 'valuesTarget'>

type Alternatives = { optionName: string; optionValue: number | string }[]

/** What may stand in the place of each generic food, in every option of every meal: "Boniato: 120 g". */
export const alternativesIn = (meals: readonly Meal[]) =>
  meals
    .flatMap(meal => optionsOf(meal).flatMap(({ foodInTheMeal }) => foodInTheMeal.filter(Boolean)))
    .filter(({ type }) => type === 'generic')
    .map(food => {
      // Where nobody says how much, they stand for 100 g.
      const { quantity } = food.valuesQuantity
      return quantity === '' ? { ...food, valuesQuantity: { ...food.valuesQuantity, quantity: 100 } } : food
    })
    .map(food => {
      const portion = amountOf(food.valuesQuantity.quantity) / 100
      const alternatives = selectByLang<Alternatives>(food.options as Alternatives) ?? []
      return {
        food,
        alternatives: alternatives.map(
          ({ optionName, optionValue }) =>
            `${optionName}: ${formatNumber(amountOf(optionValue) * portion)} g`,
        ),
      }
    })
    .filter(({ alternatives }) => alternatives.length)
