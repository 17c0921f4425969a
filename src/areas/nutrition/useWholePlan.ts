import { computed } from 'vue'
import { NutritionPlans } from '@/collections'
import { subscribe } from '@/core/connection'

/** Loads a library plan with its meals. In lists, plans are loaded without meals. */
export const useWholePlan = (planId: () => string | undefined) => {
  const subscription = subscribe('nutritionPlanById', () => (planId() ? [planId()!] : undefined))
  const plan = computed(() => {
    const [found] = subscription.find(NutritionPlans)
    return found?._id === planId() && found?.meals ? found : undefined
  })
  return { plan, subscription }
}
