import type { Client } from '@/both/contract/clients'
import { call } from '@/core/connection'
import { business, professional } from '@/core/whoAmI'
import type { ShownPlan } from './amounts'

const drawing = async (plan: ShownPlan) => {
  const { default: page } = await import('./PrintNutritionPlan.vue')
  return [
    page,
    { plan, business: business.value, professional: professional.value ?? business.value },
  ] as const
}

export const printPlan = async (plan: ShownPlan) =>
  (await import('@/kit/print')).printDrawing(...(await drawing(plan)))

/** Mails a plan to a client, as it is printed. */
export const mailPlan = async (plan: ShownPlan, { _id }: Pick<Client, '_id'>) => {
  const page = await (await import('@/kit/print')).markupOf(...(await drawing(plan)))
  await call('sendPrint', { _id }, professional.value, page, plan.name)
}
