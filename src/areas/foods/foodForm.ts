import type { Food, FoodContent, FoodPortion, FoodType } from '@/both/contract/foods'
import { storedNumber } from '@/both/storedNumber'
import { getLang, selectByLang } from '@/core/helpers/lang'
import { portionsOf } from './nutrients'

/** A measure of a food, such as a spoon, or a food that can replace a generic food. */
export interface PortionValues {
  optionName: string
  optionValue: string
}
interface Portions {
  list: PortionValues[]
  /** The entry that the user is typing. Saving the food adds this entry to the list if it is complete. */
  next: PortionValues
}

export const VALUES = ['energy', 'carbs', 'protein', 'fat', 'fiber'] as const
export type FoodValues = { [Value in (typeof VALUES)[number]]: string } & {
  name: string
  type: FoodType
  urlAlimento: string
  foodOption: Portions
  measureOptions: Portions
}

const toText = (value: unknown) => String(storedNumber(value) ?? '')
const EMPTY: PortionValues = { optionName: '', optionValue: '' }
const toPortions = (list: readonly FoodPortion[] = []): Portions => ({
  list: list.map(({ optionName, optionValue }) => ({ optionName, optionValue: toText(optionValue) })),
  next: { ...EMPTY },
})

/** The initial values of the form, with texts in the user's language. */
export const valuesOf = (food?: Food, name = ''): FoodValues => ({
  name: selectByLang(food?.name) ?? name,
  energy: toText(food?.energy),
  carbs: toText(food?.carbs),
  protein: toText(food?.protein),
  fat: toText(food?.fat),
  fiber: toText(food?.fiber),
  type: food?.type ?? 'specific',
  urlAlimento: food?.urlAlimento ?? '',
  foodOption: toPortions(food?.type === 'generic' ? portionsOf(food) : []),
  measureOptions: toPortions(food && food.type !== 'generic' ? portionsOf(food) : []),
})

export const isComplete = ({ optionName, optionValue }: PortionValues) =>
  !!optionName.trim() && (storedNumber(optionValue) ?? 0) > 0
const isEmpty = ({ optionName, optionValue }: PortionValues) => !optionName.trim() && !optionValue
/** Whether the new entry (`next`) is only partly filled in. */
export const isNextIncomplete = ({ next }: Portions) => !isEmpty(next) && !isComplete(next)

/** Adds the new entry (`next`) to the list if it is complete. */
export const withNext = ({ list, next }: Portions): Portions =>
  isComplete(next) ? { list: [...list, next], next: { ...EMPTY } } : { list, next }

/** The arguments of the server calls that save a food. The texts are stored under the user's language. */
export const contentOf = (values: FoodValues): FoodContent => {
  const inLanguage = <T>(value: T) => ({ [getLang() ?? 'es']: value, default: value })
  const { name, energy, fat, carbs, protein, fiber, type, foodOption, measureOptions, urlAlimento } = values
  return [
    inLanguage(name.trim()),
    ...([energy, fat, carbs, protein, fiber, type] as const),
    inLanguage(withNext(foodOption).list),
    inLanguage(withNext(measureOptions).list),
    urlAlimento.trim(),
  ]
}
