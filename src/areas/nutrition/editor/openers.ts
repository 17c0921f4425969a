import { shallowRef } from 'vue'
import type { Food } from '@/both/contract/foods'
import type { MealOption, PlanTarget } from '@/both/contract/nutritionPlans'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newNutritionModal: true
    editGoalsModal: true
    foodSelector: true
  }
}

/** Where the editor loads a plan from, and where the editor saves the plan. */
export type PlanPlace =
  | { kind: 'library'; planId?: string }
  /** A collaborator's plan that waits for approval. */
  | { kind: 'approval'; planId: string }
  /** A new plan for one client. With `templateId`, the new plan is a copy of this library plan. */
  | { kind: 'newForClient'; clientId: string; templateId?: string }
  /** The client's own copy of a plan. */
  | { kind: 'ofClient'; clientId: string; planId: string }

interface Opened {
  place: PlanPlace
  /** Called after saving, with the id of the library plan or of the client's copy. */
  saved?: (planId: string) => unknown
}
export const opened = shallowRef<Opened>()

export const openPlanEditor = (editor: Opened) => {
  opened.value = editor
  void openStandaloneDialog('newNutritionModal', () => import('./newNutritionModal.vue'))
}

export const openNewPlan = () => openPlanEditor({ place: { kind: 'library' } })
export const openPlanOfLibrary = (planId: string) => openPlanEditor({ place: { kind: 'library', planId } })
export const openPlanToApprove = (planId: string) => openPlanEditor({ place: { kind: 'approval', planId } })

/** Opens the editor with a new plan for one client, empty or copied from the library plan `templateId`. */
export const openPlanForClient = (
  { clientId, templateId }: { clientId: string; templateId?: string },
  saved?: Opened['saved'],
) => openPlanEditor({ place: { kind: 'newForClient', clientId, templateId }, saved })

/** Opens a client's copy of a plan. Changes affect neither the library nor other clients. */
export const openPlanOfClient = (plan: { clientId: string; planId: string }) =>
  openPlanEditor({ place: { kind: 'ofClient', ...plan } })

interface OpenedGoals {
  target: PlanTarget
  change: (target: PlanTarget) => unknown
}
export const openedGoals = shallowRef<OpenedGoals>()
export const openGoals = (target: PlanTarget, change: OpenedGoals['change']) => {
  openedGoals.value = { target, change }
  void openStandaloneDialog('editGoalsModal', () => import('./editGoalsModal.vue'))
}

interface OpenedPicker {
  /** The name of the meal to which foods are added. */
  mealName: string
  /** The option of the meal to which foods are added. */
  option: MealOption
  add: (food: Food) => unknown
}
export const openedPicker = shallowRef<OpenedPicker>()
export const openFoodPicker = (picker: OpenedPicker) => {
  openedPicker.value = picker
  void openStandaloneDialog('foodSelector', () => import('./foodSelector.vue'))
}
