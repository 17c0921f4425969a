import type { ClientPlan, Meal, NutritionPlan } from '@/both/contract/nutritionPlans'
import { toEditablePlan } from '@/both/nutrition'
import { isSame } from '@/both/sameness'
import { mealsOf } from '../areas/nutrition'
import { db } from '../store/store'

const SOON = 1000

/** Whether a copy has other meals than its library plan. Only says so if the library plan was not changed since. */
const isWrittenAnew = (clientId: string, { _id, createdAt }: ClientPlan, template: NutritionPlan) => {
  const isUnchanged = !!createdAt && !!template.updatedAt && template.updatedAt <= createdAt
  const today = (meals: readonly Meal[] = []) => toEditablePlan({ meals: [...meals] }).meals
  return isUnchanged && !isSame(today(mealsOf(clientId, _id)), today(template.meals))
}

/** Sets `isAdapted` in copies from before this field existed. */
export function tellAdaptedPlans() {
  for (const { _id: clientId, nutrition } of db.Clients.find({ 'nutrition.plan': { $ne: null } })) {
    const adapted = nutrition!.plan!.filter(plan => {
      const template = db.NutritionPlans.findOne(plan.libraryPlanId ?? plan._id)
      if (!template) return false
      const isEdited = +(plan.updatedAt ?? 0) - +(plan.createdAt ?? 0) > SOON
      return isEdited || plan.name !== template.name || isWrittenAnew(clientId, plan, template)
    })
    if (!adapted.length) continue
    const ids = new Set(adapted.map(({ _id }) => _id))
    db.Clients.change(clientId, draft => {
      const plan = draft.nutrition!.plan!.map(held =>
        ids.has(held._id) ? { ...held, isAdapted: true } : held,
      )
      draft.nutrition = { ...draft.nutrition, plan }
    })
  }
}
