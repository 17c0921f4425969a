import type { Client } from '@/both/contract/clients'
import { recipesIn } from '@/both/nutrition'
import { whileAtHand } from '@/core/connection'
import type { ShownPlan } from './amounts'

interface Extent {
  /** The energy and the nutrients of each food and of each meal. */
  withValues?: boolean
  /** The names of the recipes, also beside foods. */
  withRecipes?: boolean
}
/** A meal may be a recipe alone: its name has to be known by then. */
const withNames = <Result>({ meals = [] }: ShownPlan, draw: () => Promise<Result>) => {
  const recipes = recipesIn(meals)
  return recipes.length ? whileAtHand('recipesById', [recipes], draw) : draw()
}
const drawing = async (plan: ShownPlan, extent?: Extent) =>
  [(await import('./PrintNutritionPlan.vue')).default, { plan, ...extent }] as const

export const printPlan = (plan: ShownPlan, extent?: Extent) =>
  withNames(plan, async () => (await import('@/kit/print')).printDrawing(...(await drawing(plan, extent))))

/** Mails a plan to a client, as it is printed. */
export const mailPlan = (plan: ShownPlan, client: Pick<Client, '_id'>) =>
  withNames(plan, async () => {
    const { mailDrawing } = await import('@/kit/print')
    await mailDrawing(client, ...(await drawing(plan)), plan.name)
  })
