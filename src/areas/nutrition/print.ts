import type { Client } from '@/both/contract/clients'
import { recipesIn } from '@/both/nutrition'
import { withSubscription } from '@/core/connection'
import type { ShownPlan } from './amounts'

interface Extent {
  /** Prints energy and nutrients of each food and each meal. */
  withValues?: boolean
  /** Prints the recipes of all meals. Without this option, only meals without foods list their recipes. */
  withRecipes?: boolean
}
/** Loads the recipes of the plan, then calls `draw`. The printed plan contains the names of its recipes. */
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
