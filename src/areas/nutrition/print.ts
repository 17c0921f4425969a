import type { Client } from '@/both/contract/clients'
import { recipesIn } from '@/both/nutrition'
import { withSubscription } from '@/core/connection'
import type { ShownPlan } from './amounts'

interface Extent {
  /** Adds energy and nutrients of each food and each meal. */
  withValues?: boolean
  /** Adds the recipes of meals that have foods too. Meals without foods always show their recipes. */
  withRecipes?: boolean
}
/** Loads the names of the recipes before drawing: a meal may consist of a recipe alone. */
const withNames = <Result>({ meals = [] }: ShownPlan, draw: () => Promise<Result>) => {
  const recipes = recipesIn(meals)
  return recipes.length ? withSubscription('recipesById', [recipes], draw) : draw()
}
const drawing = async (plan: ShownPlan, extent?: Extent) =>
  [(await import('./PrintNutritionPlan.vue')).default, { plan, ...extent }] as const

export const printPlan = (plan: ShownPlan, extent?: Extent) =>
  withNames(plan, async () => (await import('@/kit/print')).printDrawing(...(await drawing(plan, extent))))

/** Mails the plan to a client. The mail looks like the printed plan. */
export const mailPlan = (plan: ShownPlan, client: Pick<Client, '_id'>) =>
  withNames(plan, async () => {
    const { mailDrawing } = await import('@/kit/print')
    await mailDrawing(client, ...(await drawing(plan)), plan.name)
  })
