import type { FoodInMeal, Meal, NutritionPlan } from '@/both/contract/nutritionPlans'
import { amountOf, gramsOf, isInGrams, optionsOf, shownOption, type Nutrient } from '@/both/nutrition'
import { selectByLang } from '@/core/helpers/lang'
import { formatNumber } from '@/core/helpers/numbers'
import { t } from '@/i18n'
import { measureFor } from './units'

/**
 * The quantity of a food with its unit, such as "150 g" or "2 rebanadas". Empty for foods without a quantity, such as
 * herbs.
 */
export const amountText = ({ measure, valuesQuantity: { quantity } }: FoodInMeal) =>
  quantity === ''
    ? ''
    : `${formatNumber(quantity)}\u00a0${isInGrams(measure) ? 'g' : measureFor(measure!.name, amountOf(quantity))}`
/** Rounds to 0.1 g: the weight of 0.333 bananas is 40 g, not 39.96 g. */
const roundGrams = (grams: number) => Math.round(grams * 10) / 10
/** Like `amountText`, with the weight of measures other than grams: "2 rebanadas (70 g)". */
export const amountWithGrams = (food: FoodInMeal) =>
  isInGrams(food.measure) || !amountText(food)
    ? amountText(food)
    : `${amountText(food)} (${formatNumber(roundGrams(gramsOf(food)))}\u00a0g)`

/** The energy of a whole plan: "1843 kcal". */
export const energyText = ({ valuesPlan }: Pick<NutritionPlan, 'valuesPlan'>) =>
  `${formatNumber(Math.round(amountOf(valuesPlan?.currentEnergy)))}\u00a0kcal`

/** The column heading of a nutrient, with its unit. */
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

/**
 * The ids of the options that the user has chosen to see, by meal id. Other meals show the option that is selected in
 * the plan.
 */
export type ChosenOptions = Readonly<Record<number, string>>

/**
 * Returns the meals with the chosen options selected. If a chosen option was deleted, the meal keeps the option that is
 * selected in the plan.
 */
export const withChosenOptions = (meals: readonly Meal[], chosen: ChosenOptions): Meal[] =>
  meals.map(meal => {
    const at = optionsOf(meal).findIndex(({ id }) => id === chosen[meal.mealId])
    return at < 0 ? meal : { ...meal, selectedOption: at }
  })
export const chooseOption = (chosen: ChosenOptions, meal: Meal, option: number): ChosenOptions => ({
  ...chosen,
  [meal.mealId]: optionsOf(meal)[option]!.id,
})

/** Removes all options of each meal except the selected one. */
export const removeOtherOptions = (meals: readonly Meal[]): Meal[] =>
  meals.map(meal => {
    const shown = shownOption(meal)
    return { ...meal, option: shown ? [shown] : [], selectedOption: 0 }
  })

/** The fields that are needed to show a plan, either from the library or of a client. */
export type ShownPlan = Pick<NutritionPlan, 'name' | 'description' | 'meals' | 'valuesTarget'>

type Alternatives = { optionName: string; optionValue: number | string }[]

/**
 * Returns the generic foods in all options of the meals. Each generic food has a list of foods that can replace it,
 * such as "Boniato: 120 g".
 */
export const alternativesIn = (meals: readonly Meal[]) =>
  meals
    .flatMap(meal => optionsOf(meal).flatMap(({ foodInTheMeal }) => foodInTheMeal.filter(Boolean)))
    .filter(({ type }) => type === 'generic')
    .map(food => {
      // For a food without a quantity, show the replacements for 100 g.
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
