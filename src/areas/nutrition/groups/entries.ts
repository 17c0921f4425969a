import type { GroupEntry } from '@/both/contract/nutritionGroups'
import { NutritionPlans } from '@/collections'
import { t } from '@/i18n'
import { energyText } from '../amounts'

/** Returns a text such as "Mediterránea (1843 kcal)", or a note that the plan is no longer in the library. */
export const planText = (planId: string) => {
  const plan = NutritionPlans.findOne(planId)
  if (!plan) return t('library.nutrition.groupplans.MISSING')
  return `${plan.name} (${energyText(plan)})`
}

/**
 * The text for an entry of a group. If clients see the plan under another name than in the library, the text starts
 * with the name for clients.
 */
export const entryText = ({ id, name }: GroupEntry) =>
  NutritionPlans.findOne(id)?.name === name ? planText(id) : `${name}: ${planText(id)}`
