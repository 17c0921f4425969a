import { z } from 'zod'
import { idOf, list, mentioned, method, text, type Shape } from './define'

/** By language, where the food has several. */
const names = z.record(z.string(), z.string()).optional()

const marketList = z.object({
  summary: z.array(z.object({ plan: z.string(), num_days: z.number() })),
  /** In grams. */
  food: z.array(z.object({ name: z.string(), names, quantity: z.number() })),
  /** By name alone: nobody knows what they need. */
  recipes: z.array(z.string()).optional(),
})
export type MarketList = Shape<typeof marketList>

export const methods = {
  /**
   * What a client has to buy to follow plans for some days. The two lists have an entry for each of the client's plans:
   * the id, or nothing for a plan that is left out, and for how many days, as it was typed.
   */
  calculateConcretePlanMarketList: method(
    ['client', 'team'],
    [idOf('Clients'), list(mentioned, 1000), list(text(20), 1000)],
    marketList,
  ),
}
