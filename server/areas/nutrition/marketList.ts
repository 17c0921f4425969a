import type { Client } from '@/both/contract/clients'
import type { MarketList } from '@/both/contract/marketList'
import { amountOf, gramsOf, shownOption } from '@/both/nutrition'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownClient } from '../../rights/rights'
import { openPlans, visiblePlans } from '../../rights/shownPlan'
import { db } from '../../store/store'
import { compareNames } from '../library'
import { mealsOf } from './givenPlans'

export const methods = defineMethods({
  calculateConcretePlanMarketList(caller, clientId, planIds, days) {
    const client = ownClient(caller, clientId)
    const plans = caller.client ? visiblePlans(client) : openPlans(client)
    const chosen = planIds.flatMap((planId, at) => {
      const count = amountOf(days[at])
      if (!planId || count <= 0) return []
      const plan = plans.find(({ _id }) => _id === planId)
      return plan ? { plan, days: count } : refuse('notFound')
    })
    const options = chosen.flatMap(({ plan, days }) =>
      mealsOf(clientId, plan._id).flatMap(meal => ({ ...shownOption(meal), days })),
    )
    const needed = options.flatMap(({ foodInTheMeal = [], days }) =>
      foodInTheMeal.filter(Boolean).map(food => ({ ...food, quantity: gramsOf(food) * days })),
    )
    return {
      summary: chosen.map(({ plan, days }) => ({ plan: plan.name, num_days: days })),
      food: mergeSameFoods(needed)
        .map(food => ({ ...food, quantity: Math.round(food.quantity) }))
        .sort((one, other) => compareNames(one.name, other.name)),
      recipes: namesOfRecipes(
        client,
        options.flatMap(({ recipes = [] }) => recipes),
      ),
    }
  },
})

type ListEntry = MarketList['food'][number]

/**
 * Whether two entries are the same food. A food may have names in several languages or, in older copies, only one name.
 */
const isSameFood = (one: ListEntry, other: ListEntry) => {
  const [names, others] = [one, other].map(({ name, names }) => [name, ...Object.values(names ?? {})])
  const differ = Object.entries(one.names ?? {}).some(
    ([language, name]) => (other.names?.[language] ?? name) !== name,
  )
  return !differ && names!.some(name => others!.includes(name))
}

function mergeSameFoods(needed: readonly ListEntry[]) {
  const entries: ListEntry[] = []
  for (const food of needed.toSorted((one, other) => +!one.names - +!other.names)) {
    const entry = {
      name: food.name.trim(),
      ...(food.names && { names: food.names }),
      quantity: food.quantity,
    }
    const existing = entries.find(other => isSameFood(other, entry))
    if (existing) existing.quantity += entry.quantity
    else entries.push(entry)
  }
  return entries
}

const namesOfRecipes = ({ subscriptionData }: Client, ids: readonly string[]) =>
  db.Recipes.find({
    _id: { $in: [...new Set(ids)] },
    $or: [{ team: subscriptionData.professionalId }, { public: true }],
  })
    .map(({ name }) => name)
    .sort(compareNames)
