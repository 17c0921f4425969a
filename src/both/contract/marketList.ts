import { z } from 'zod'
import { idOf, list, referenceId, method, text, type Shape } from './define'

/** By language, if the food has several names. */
const names = z.record(z.string(), z.string()).optional()

const marketList = z.object({
  summary: z.array(z.object({ plan: z.string(), num_days: z.number() })),
  /** In grams. */
  food: z.array(z.object({ name: z.string(), names, quantity: z.number() })),
  /** Only the names, because the ingredients are not known. */
  recipes: z.array(z.string()).optional(),
})
export type MarketList = Shape<typeof marketList>

export const methods = {
  /**
   * Returns what a client has to buy to follow nutrition plans for some days. Both lists have an entry for each plan of
   * the client: its id, or an empty text if it is left out, and the number of days as it was typed.
   */
  calculateConcretePlanMarketList: method(
    ['client', 'team'],
    [idOf('Clients'), list(referenceId, 1000), list(text(20), 1000)],
    marketList,
  ),
}
