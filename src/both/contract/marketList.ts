import { z } from 'zod'
import { idOf, list, referenceId, method, text, type Shape } from './define'

/** The name of the food in each language. Missing if there is only one name. */
const names = z.record(z.string(), z.string()).optional()

const marketList = z.object({
  summary: z.array(z.object({ plan: z.string(), num_days: z.number() })),
  /** The foods, with their quantities in grams. */
  food: z.array(z.object({ name: z.string(), names, quantity: z.number() })),
  /** The names of the recipes. The list does not contain their ingredients. */
  recipes: z.array(z.string()).optional(),
})
export type MarketList = Shape<typeof marketList>

export const methods = {
  /**
   * Returns a shopping list for nutrition plans of a client. Arguments: the client, the ids of the plans, and the
   * number of days for each plan, as typed. Plans with an empty id or without days are left out.
   */
  calculateConcretePlanMarketList: method(
    ['client', 'team'],
    [idOf('Clients'), list(referenceId, 1000), list(text(20), 1000)],
    marketList,
  ),
}
