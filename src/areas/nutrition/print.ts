import type { Client } from '@/both/contract/clients'
import { recipesIn } from '@/both/nutrition'
import { withSubscription } from '@/core/connection'
import type { ShownPlan } from './amounts'

interface PrintOptions {
  /** Prints energy and nutrients of each food and each meal. */
  withValues?: boolean
  /** Prints the recipes of all meals. Without this option, only meals without foods list their recipes. */
  withRecipes?: boolean
}
/** Loads the recipes of the plan, then calls `action`. The printed plan contains the names of its recipes. */
const withRecipeNames = <Result>({ meals = [] }: ShownPlan, action: () => Promise<Result>) => {
  const recipes = recipesIn(meals)
  return recipes.length ? withSubscription('recipesById', [recipes], action) : action()
}
const planComponent = async (plan: ShownPlan, options?: PrintOptions) =>
  [(await import('./PrintNutritionPlan.vue')).default, { plan, ...options }] as const

export const printPlan = (plan: ShownPlan, options?: PrintOptions) =>
  withRecipeNames(plan, async () =>
    (await import('@/kit/print')).printComponent(...(await planComponent(plan, options))),
  )

/** Mails the plan to a client. The mail looks like the printed plan. */
export const mailPlan = (plan: ShownPlan, client: Pick<Client, '_id'>) =>
  withRecipeNames(plan, async () => {
    const { mailComponent } = await import('@/kit/print')
    await mailComponent(client, ...(await planComponent(plan)), plan.name)
  })
