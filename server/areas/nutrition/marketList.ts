import type { MarketList } from '@/both/contract/marketList'
import { amountOf, gramsOf, shownOption } from '@/both/nutrition'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { ownClient } from '../../connection/rights'
import { openPlans, visiblePlans } from '../../connection/shownPlan'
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
      return plan ? { plan, days: count } : refuse('notFound', 'Uno de estos planes ya no está.')
    })
    const bought = new Map<string, MarketList['food'][number]>()
    for (const { plan, days } of chosen) {
      for (const food of foodsOfDay(clientId, plan._id)) {
        const name = food.name.trim()
        const { quantity, names = food.names } = bought.get(name) ?? { quantity: 0 }
        bought.set(name, { name, ...(names && { names }), quantity: quantity + gramsOf(food) * days })
      }
    }
    return {
      summary: chosen.map(({ plan, days }) => ({ plan: plan.name, num_days: days })),
      food: [...bought.values()]
        .map(food => ({ ...food, quantity: Math.round(food.quantity) }))
        .sort((one, other) => compareNames(one.name, other.name)),
    }
  },
})

/** With the option that the plan has for each meal. */
const foodsOfDay = (clientId: string, planId: string) =>
  mealsOf(clientId, planId).flatMap(meal => shownOption(meal)?.foodInTheMeal.filter(Boolean) ?? [])
