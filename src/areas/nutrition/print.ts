import type { Client } from '@/both/contract/clients'
import { call } from '@/core/connection'
import { professional } from '@/core/whoAmI'
import type { ShownPlan } from './amounts'

interface Extent {
  /** The energy and the nutrients of each food and of each meal. */
  withValues?: boolean
  /** The names of the recipes, which have to be at hand. */
  withRecipes?: boolean
}
const drawing = async (plan: ShownPlan, extent?: Extent) =>
  [(await import('./PrintNutritionPlan.vue')).default, { plan, ...extent }] as const

export const printPlan = async (plan: ShownPlan, extent?: Extent) =>
  (await import('@/kit/print')).printDrawing(...(await drawing(plan, extent)))

/** Mails a plan to a client, as it is printed. */
export const mailPlan = async (plan: ShownPlan, { _id }: Pick<Client, '_id'>) => {
  const page = await (await import('@/kit/print')).markupOf(...(await drawing(plan)))
  await call('sendPrint', { _id }, professional.value, page, plan.name)
}
