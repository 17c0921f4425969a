import { shallowRef } from 'vue'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewNutritionPlan: true
    basicviewnutritionplan: true
  }
}

export interface ViewedPlan {
  planId: string
  /** Tells one opening from the next. */
  at: number
}
let openings = 0
const view = (planId: string): ViewedPlan => ({ planId, at: openings++ })

export const viewedPlan = shallowRef<ViewedPlan>()
/** Shows a plan of the library with all its values, and what whoever may change it can do with it. */
export const openPlanView = (planId: string) => {
  viewedPlan.value = view(planId)
  void openBeside('viewNutritionPlan', () => import('./viewNutritionPlan.vue'))
}

export const basicViewedPlan = shallowRef<ViewedPlan>()
/** Shows what to eat and how much of it, to be read alone. */
export const openBasicPlanView = (planId: string) => {
  basicViewedPlan.value = view(planId)
  void openBeside('basicviewnutritionplan', () => import('./basicViewNutritionPlan.vue'))
}
