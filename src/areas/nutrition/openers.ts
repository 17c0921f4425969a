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
  openingNumber: number
}
let openings = 0
const view = (planId: string): ViewedPlan => ({ planId, openingNumber: openings++ })

export const viewedPlan = shallowRef<ViewedPlan>()
/**
 * Shows a library plan with energy and nutrients, and with buttons to copy and print the plan. Users who may change the
 * plan also see buttons to edit and delete the plan.
 */
export const openPlanView = (planId: string) => {
  viewedPlan.value = view(planId)
  void openStandaloneDialog('viewNutritionPlan', () => import('./viewNutritionPlan.vue'))
}

export const basicViewedPlan = shallowRef<ViewedPlan>()
/** Shows a library plan with foods and amounts only, without energy, nutrients and buttons. */
export const openBasicPlanView = (planId: string) => {
  basicViewedPlan.value = view(planId)
  void openStandaloneDialog('basicviewnutritionplan', () => import('./basicViewNutritionPlan.vue'))
}
