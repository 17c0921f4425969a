import type { Food, FoodContent, FoodPortion } from '@/both/contract/foods'
import { isSame } from '@/both/edits'
import { storedNumber } from '@/both/storedNumber'
import { isRecord } from '@/both/frozen'
import { webAddress } from '@/both/webAddress'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { forTeam } from '../../rights/rights'
import { db } from '../../store/store'
import { inLibrary, libraryKind } from '../library'
import { findFoods } from './search'

const foods = libraryKind('Food', {
  waitsAs: ['generic', 'specific', 'supplement'],
  inLanguages: ['name', 'options'],
  check(food, _, before) {
    if (food.urlAlimento && !webAddress(food.urlAlimento)) refuse('notALink')
    if (!before) return
    const adjust = isGeneric(before) === isGeneric(food) ? repeatInOtherLanguages : removeFormerOptions
    food.options = adjust(food.options, before.options)
  },
})

const isGeneric = ({ type }: Food) => type === 'generic'

/**
 * Removes the options in other languages after the type of a food has changed. Generic foods have equivalences as
 * options, other foods have measures, so the old options do not fit the new type.
 */
function removeFormerOptions(options: Food['options'], former: Food['options'] = {}) {
  if (!isRecord(options)) return options
  const lists = Object.entries(options as Record<string, FoodPortion[]>)
  const before = isRecord(former) ? former : { default: former }
  const own = lists.filter(([language, list]) => !isSame(list, before[language]))
  return Object.fromEntries([...own, ['default', own.at(-1)?.[1] ?? []]])
}

type Portions = readonly FoodPortion[]
const gramsOf = ({ optionValue }: FoodPortion) => storedNumber(optionValue)
/** Comparisons that find an option in another version of the list, the strictest first. */
const COMPARISONS = [
  isSame,
  (one: FoodPortion, other: FoodPortion) => one.optionName === other.optionName,
  (one: FoodPortion, other: FoodPortion) => gramsOf(one) === gramsOf(other),
]

/**
 * Returns the index of each option in `list`, which contains the options before an edit or in another language. Returns
 * -1 for an option that is missing there. To correct an option, users delete it and add it again, so a new option with
 * the name or the grams of a deleted one counts as the same option.
 */
function indexesIn(list: Portions, options: Portions) {
  const indexes = options.map(() => -1)
  for (const isSimilar of COMPARISONS)
    for (const [at, option] of options.entries())
      if (indexes[at] === -1)
        indexes[at] = list.findIndex((each, index) => !indexes.includes(index) && isSimilar(each, option))
  return indexes
}

/**
 * Repeats an edit of the options in the other languages, because clients read the options in their own language. Only
 * the names of the former options stay as they are in each language.
 */
function repeatInOtherLanguages(options: Food['options'], former: Food['options'] = {}) {
  if (!isRecord(options)) return options
  const lists = Object.entries(options as Record<string, FoodPortion[]>)
  const before = (isRecord(former) ? former : { default: former }) as Record<string, Portions>
  const isEdited = ([language, list]: (typeof lists)[number]) => !isSame(list, before[language])
  const [language, edited] = lists.find(each => each[0] !== 'default' && isEdited(each)) ?? []
  if (!language || !edited) return options

  const read = before[language] ?? before.default ?? []
  const formerIndexes = indexesIn(read, edited)
  const repeatEdit = (list: FoodPortion[]) => {
    const translated = indexesIn(list, read).map(index => list[index])
    // The lists of older foods can contain different options.
    if (list.length !== read.length || translated.includes(undefined)) return list
    return edited.map((option, at) => ({
      ...option,
      optionName: (translated[formerIndexes[at]!] ?? option).optionName,
    }))
  }
  return Object.fromEntries(lists.map(each => [each[0], isEdited(each) ? each[1] : repeatEdit(each[1])]))
}

const numberOf = (typed: string) => (typed.trim() ? (storedNumber(typed) ?? Number.NaN) : undefined)
const isAmount = (value = Number.NaN) => value >= 0 && value <= 100_000

const portionsOf = (lists: FoodContent[7]) =>
  Object.fromEntries(
    Object.entries(lists).map(([language, list]) => [
      language,
      list.map(({ optionName, optionValue }) => ({
        optionName: optionName.trim(),
        optionValue: numberOf(optionValue),
      })),
    ]),
  )

const contentOf = ([
  name,
  energy,
  fat,
  carbs,
  protein,
  fiber,
  type,
  equivalences,
  measures,
  link,
]: FoodContent) => ({
  name,
  energy: numberOf(energy),
  fat: numberOf(fat),
  carbs: numberOf(carbs),
  protein: numberOf(protein),
  fiber: numberOf(fiber),
  type,
  options: portionsOf(type === 'generic' ? equivalences : measures),
  // Removes an invalid link from a generic food. Users could not correct the link, because the form does not show it.
  urlAlimento: type === 'generic' && !webAddress(link) ? '' : link.trim(),
})

/**
 * Returns the content of a food, or throws if a value is missing. Do not use it for the food as it was before an edit
 * (`start`), because older foods may be incomplete.
 */
function completeOf(sent: FoodContent) {
  const food = contentOf(sent)
  const { name, energy, fat, carbs, protein, fiber = 0, options } = food
  const portions = Object.values(options).flat()
  const names = [...Object.values(name), ...portions.map(({ optionName }) => optionName)]
  if (!names.every(text => text.trim())) refuse('nameless')
  const amounts = [energy, fat, carbs, protein, fiber, ...portions.map(({ optionValue }) => optionValue)]
  if (!amounts.every(amount => isAmount(amount))) refuse('notANumber')
  return food
}

const add = (caller: Caller, ...food: FoodContent) => foods.add(caller, completeOf(food))

/** The content of a food, followed by the content as it was when the user began to edit the food. */
type Edit = [...FoodContent, start?: FoodContent]
const versionsOf = (edit: Edit) => {
  const start = edit[10]
  return [completeOf(edit.slice(0, 10) as FoodContent), start && contentOf(start)] as const
}
const update = (caller: Caller, _id: string, ...edit: Edit) => {
  const [content, start] = versionsOf(edit)
  return foods.update(caller, content, _id, start)
}

export const methods = defineMethods({
  addFood: add,
  addFoodToValidate: add,
  updateFood: update,
  updateFoodReturnValidation: update,
  updateFoodToValidate(caller, _id, ...edit) {
    const [content, start] = versionsOf(edit)
    foods.updateWaiting(caller, content, _id, start)
  },
  validateFood: foods.approve,
  removeFood: foods.remove,
})

export const publications = definePublications({
  allFood: (caller, search) =>
    forTeam(caller, team => {
      const { found, count } = findFoods(caller, team, search)
      return { Food: found, counts: { allFoodCount: count } }
    }),
  foodsById: (caller, ids) =>
    forTeam(caller, team => ({ Food: db.Food.find({ _id: { $in: ids }, ...inLibrary(team, true) }) })),
})
