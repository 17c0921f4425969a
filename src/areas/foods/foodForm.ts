import type { Food, FoodContent, FoodPortion, FoodType } from '@/both/contract/foods'
import { storedNumber } from '@/both/storedNumber'
import { getLang, selectByLang } from '@/core/helpers/lang'
import { portionsOf } from './nutrients'

/** As typed. */
export interface PortionValues {
  optionName: string
  optionValue: string
}
interface Portions {
  list: PortionValues[]
  /** What stands in the inputs for the next one. Who saves without adding it wants it, too. */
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

const typed = (value: unknown) => String(storedNumber(value) ?? '')
const EMPTY: PortionValues = { optionName: '', optionValue: '' }
const portions = (list: readonly FoodPortion[] = []): Portions => ({
  list: list.map(({ optionName, optionValue }) => ({ optionName, optionValue: typed(optionValue) })),
  next: { ...EMPTY },
})

/** What the form starts with: the texts in the reader's language. */
export const valuesOf = (food?: Food, name = ''): FoodValues => ({
  name: selectByLang(food?.name) ?? name,
  ...{ energy: typed(food?.energy), carbs: typed(food?.carbs), protein: typed(food?.protein) },
  ...{ fat: typed(food?.fat), fiber: typed(food?.fiber) },
  type: food?.type ?? 'specific',
  urlAlimento: food?.urlAlimento ?? '',
  foodOption: portions(food?.type === 'generic' ? portionsOf(food) : []),
  measureOptions: portions(food && food.type !== 'generic' ? portionsOf(food) : []),
})

export const isComplete = ({ optionName, optionValue }: PortionValues) =>
  !!optionName.trim() && (storedNumber(optionValue) ?? 0) > 0
const isEmpty = ({ optionName, optionValue }: PortionValues) => !optionName.trim() && !optionValue
/** Somebody has begun one that nobody could use. */
export const isHalf = ({ next }: Portions) => !isEmpty(next) && !isComplete(next)

/** The next one takes its place in the list. */
export const withNext = ({ list, next }: Portions): Portions =>
  isComplete(next) ? { list: [...list, next], next: { ...EMPTY } } : { list, next }

/** What is sent of it. */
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
