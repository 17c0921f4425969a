import { shallowRef } from 'vue'
import type { NutritionPlan } from '@/both/contract/nutritionPlans'
import type { PlanTask } from '@/both/contract/nutritionPrograms'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newTaskModalProgamNutrition: true
    planOfProgramModal: true
  }
}

interface PlanChoice {
  /** The index of the day in the whole program, so the second week begins with 7. */
  day: number
  choose: (plan: NutritionPlan) => unknown
}
export const openedPlanChoice = shallowRef<PlanChoice>()
/** Lets the user choose a library plan for one day. */
export const openPlanChoice = (choice: PlanChoice) => {
  openedPlanChoice.value = choice
  void openStandaloneDialog('newTaskModalProgamNutrition', () => import('./newTaskModalProgamNutrition.vue'))
}

interface PlannedPlan {
  /** "new" for a program that is not stored yet. */
  programId: string
  task: PlanTask
}
export const plannedPlan = shallowRef<PlannedPlan>()
/**
 * Shows a plan of a program as it was when the plan was added to the program. Later changes in the library are not
 * shown.
 */
export const openPlannedPlan = (plan: PlannedPlan) => {
  plannedPlan.value = plan
  void openStandaloneDialog('planOfProgramModal', () => import('./planOfProgramModal.vue'))
}
