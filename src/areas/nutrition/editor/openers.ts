import { shallowRef } from 'vue'
import type { Food } from '@/both/contract/foods'
import type { MealOption, PlanTarget } from '@/both/contract/nutritionPlans'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newNutritionModal: true
    editGoalsModal: true
    foodSelector: true
  }
}

/** Where the plan in the editor comes from, and what becomes of it. */
export type PlanPlace =
  | { kind: 'library'; planId?: string }
  /** Handed in by a collaborator. */
  | { kind: 'approval'; planId: string }
  /** For one client alone, perhaps from a plan of the library, which stays as it is. */
  | { kind: 'newForClient'; clientId: string; templateId?: string }
  /** The client's own copy. */
  | { kind: 'ofClient'; clientId: string; planId: string }

interface Opened {
  place: PlanPlace
  /** Gets the id of what was saved: of the client's copy, or of the library's plan. */
  saved?: (planId: string) => unknown
}
export const opened = shallowRef<Opened>()

export const openPlanEditor = (editor: Opened) => {
  opened.value = editor
  void openBeside('newNutritionModal', () => import('./newNutritionModal.vue'))
}

export const openNewPlan = () => openPlanEditor({ place: { kind: 'library' } })
export const openPlanOfLibrary = (planId: string) => openPlanEditor({ place: { kind: 'library', planId } })
export const openPlanToValidate = (planId: string) => openPlanEditor({ place: { kind: 'approval', planId } })

/** Writes a plan for one client, with a plan of the library as `templateId` or from nothing. */
export const openPlanForClient = (
  { clientId, templateId }: { clientId: string; templateId?: string },
  saved?: Opened['saved'],
) => openPlanEditor({ place: { kind: 'newForClient', clientId, templateId }, saved })

/** Changes a client's own copy: neither the library nor other clients see anything of it. */
export const openPlanOfClient = (plan: { clientId: string; planId: string }) =>
  openPlanEditor({ place: { kind: 'ofClient', ...plan } })

interface OpenedGoals {
  target: PlanTarget
  change: (target: PlanTarget) => unknown
}
export const openedGoals = shallowRef<OpenedGoals>()
export const openGoals = (target: PlanTarget, change: OpenedGoals['change']) => {
  openedGoals.value = { target, change }
  void openBeside('editGoalsModal', () => import('./editGoalsModal.vue'))
}

interface OpenedPicker {
  /** The meal that gets the foods. */
  mealName: string
  /** Its option that is shown. */
  option: MealOption
  add: (food: Food) => unknown
}
export const openedPicker = shallowRef<OpenedPicker>()
export const openFoodPicker = (picker: OpenedPicker) => {
  openedPicker.value = picker
  void openBeside('foodSelector', () => import('./foodSelector.vue'))
}
