import { z } from 'zod'
import { idOf, list, referenceId, method, text, type Shape } from './define'

/** The names by language, if the food has several. */
const names = z.record(z.string(), z.string()).optional()

const marketList = z.object({
  summary: z.array(z.object({ plan: z.string(), num_days: z.number() })),
  /** In grams. */
  food: z.array(z.object({ name: z.string(), names, quantity: z.number() })),
  /** The names of the recipes. Their ingredients are not known. */
  recipes: z.array(z.string()).optional(),
})
export type MarketList = Shape<typeof marketList>

export const methods = {
  /**
   * Returns a shopping list: the foods that a client needs to follow nutrition plans for some days. Both lists in the
   * arguments have an entry for each plan of the client. The first has the id of the plan, or an empty text to leave
   * the plan out. The second has the number of days, as typed.
   */
  calculateConcretePlanMarketList: method(
    ['client', 'team'],
    [idOf('Clients'), list(referenceId, 1000), list(text(20), 1000)],
    marketList,
  ),
}
