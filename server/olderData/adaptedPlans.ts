import type { ClientPlan, Meal, NutritionPlan } from '@/both/contract/nutritionPlans'
import { toEditablePlan } from '@/both/nutrition'
import { isSame } from '@/both/sameness'
import { mealsOf } from '../areas/nutrition'
import { db } from '../store/store'

/** In ms. Creating a client's plan takes less time than this. If the plan was changed later, a user has edited it. */
const LONGEST_CREATION = 1000

/**
 * Whether a client's copy of a library plan has other meals than the library plan. False if the library plan was
 * changed after the copy was made, because the difference may come from that change.
 */
const hasOtherMeals = (clientId: string, { _id, createdAt }: ClientPlan, template: NutritionPlan) => {
  const isUnchanged = !!createdAt && !!template.updatedAt && template.updatedAt <= createdAt
  const inCurrentFormat = (meals: readonly Meal[] = []) => toEditablePlan({ meals: [...meals] }).meals
  return isUnchanged && !isSame(inCurrentFormat(mealsOf(clientId, _id)), inCurrentFormat(template.meals))
}

/**
 * Sets `isAdapted` in clients' copies of library plans if a user has edited the copy. Older versions of the application
 * did not store this field.
 */
export function markAdaptedPlans() {
  for (const { _id: clientId, nutrition } of db.Clients.find({ 'nutrition.plan': { $ne: null } })) {
    const adapted = nutrition!.plan!.filter(plan => {
      const template = db.NutritionPlans.findOne(plan.libraryPlanId ?? plan._id)
      if (!template) return false
      const isEdited = +(plan.updatedAt ?? 0) - +(plan.createdAt ?? 0) > LONGEST_CREATION
      return isEdited || plan.name !== template.name || hasOtherMeals(clientId, plan, template)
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
