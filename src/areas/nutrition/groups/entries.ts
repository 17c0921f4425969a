import type { GroupEntry } from '@/both/contract/nutritionGroups'
import { NutritionPlans } from '@/collections'
import { t } from '@/i18n'
import { energyText } from '../amounts'

/** "Mediterránea (1843 kcal)", or that the plan has left the library. */
export const planText = (planId: string) => {
  const plan = NutritionPlans.findOne(planId)
  if (!plan) return t('library.nutrition.groupplans.MISSING')
  return `${plan.name} (${energyText(plan)})`
}

/** With the name for the client, where it is another one. */
export const entryText = ({ id, name }: GroupEntry) =>
  NutritionPlans.findOne(id)?.name === name ? planText(id) : `${name}: ${planText(id)}`
