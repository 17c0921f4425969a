import type { Food, FoodSearch } from '@/both/contract/foods'
import { storedNumber } from '@/both/storedNumber'
import type { Caller } from '../../rights/caller'
import { professionalSide } from '../../rights/rights'
import { db } from '../../store/store'
import { byLocalName, compareNames, inLists } from '../library'

type Field = NonNullable<FoodSearch['sort']>['field']

const foodsByName = byLocalName<Food>()

const COMPARE: Partial<Record<Field, (one: Food, other: Food) => number>> = {
  ownerName: (one, other) => compareNames(one.ownerName ?? '', other.ownerName ?? ''),
  createdAt: (one, other) => Number(one.createdAt ?? 0) - Number(other.createdAt ?? 0),
}
const byAmount = (field: Exclude<Field, 'name'>) => (one: Food, other: Food) =>
  (storedNumber(one[field]) ?? 0) - (storedNumber(other[field]) ?? 0)

/**
 * Sorts foods by a column. `foods` must be sorted by name. Foods with the same value in the column stay in this order.
 */
const sortFoods = (foods: readonly Food[], { field, descending }: NonNullable<FoodSearch['sort']>) => {
  if (field === 'name') return descending ? foods.toReversed() : foods
  const compare = COMPARE[field] ?? byAmount(field)
  return foods.toSorted((one, other) => (descending ? compare(other, one) : compare(one, other)))
}

const writtenBy = (caller: Caller, team: string, by: FoodSearch['by']) => {
  if (by === 'team') return (food: Food) => food.team === team
  const own = professionalSide(caller)._id
  return by === 'me' ? (food: Food) => food.owner === own : undefined
}

/** Returns one page of foods, and the number of foods on all pages. */
export function findFoods(
  caller: Caller,
  team: string,
  { search, type, by, sort, skip = 0, limit, language }: FoodSearch,
) {
  const isWanted = writtenBy(caller, team, by)
  const { found, count } = foodsByName(language)(db.Food.find(inLists(caller, true)), {
    search,
    matches: food => (!type || food.type === type) && (!isWanted || isWanted(food)),
    limit: sort ? undefined : skip + limit,
  })
  return { found: (sort ? sortFoods(found, sort) : found).slice(skip, skip + limit), count }
}
