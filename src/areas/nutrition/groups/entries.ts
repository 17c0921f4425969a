import type { GroupEntry } from '@/both/contract/nutritionGroups'
import { amountOf } from '@/both/nutrition'
import { NutritionPlans } from '@/collections'
import { formatNumber } from '@/core/helpers/numbers'
import { t } from '@/i18n'

/** "Mediterránea (1843 kcal)", or that the plan has left the library. */
export const planText = (planId: string) => {
  const plan = NutritionPlans.findOne(planId)
  if (!plan) return t('library.nutrition.groupplans.MISSING')
  return `${plan.name} (${formatNumber(Math.round(amountOf(plan.valuesPlan?.currentEnergy)))} kcal)`
}

/** With the name for the client, where it is another one. */
export const entryText = ({ id, name }: GroupEntry) =>
  NutritionPlans.findOne(id)?.name === name ? planText(id) : `${name}: ${planText(id)}`
