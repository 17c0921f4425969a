import { shallowRef } from 'vue'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewNutritionPlan: true
    basicviewnutritionplan: true
  }
}

export interface ViewedPlan {
  planId: string
  /** Different each time the dialog opens. Used as `key`, so that the view starts from its initial state. */
  at: number
}
let openings = 0
const view = (planId: string): ViewedPlan => ({ planId, at: openings++ })

export const viewedPlan = shallowRef<ViewedPlan>()
/**
 * Shows a library plan with all its values, and buttons to copy and print it. Users who may edit the plan can also edit
 * and delete it.
 */
export const openPlanView = (planId: string) => {
  viewedPlan.value = view(planId)
  void openStandaloneDialog('viewNutritionPlan', () => import('./viewNutritionPlan.vue'))
}

export const basicViewedPlan = shallowRef<ViewedPlan>()
/** Shows only the foods and their amounts. */
export const openBasicPlanView = (planId: string) => {
  basicViewedPlan.value = view(planId)
  void openStandaloneDialog('basicviewnutritionplan', () => import('./basicViewNutritionPlan.vue'))
}
