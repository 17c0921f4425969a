import { shallowRef } from 'vue'
import type { Client } from '@/both/contract/clients'
import type { ClientPlan } from '@/both/contract/nutritionPlans'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    scheduleNutritionPlan: true
    clientInformationNutriModal: true
  }
}

export const scheduledPlan = shallowRef<{ client: Client; plan: ClientPlan }>()
/** Opens the dialog to choose the days on which the client follows a plan. */
export const openPlanDays = (client: Client, plan: ClientPlan) => {
  scheduledPlan.value = { client, plan }
  void openStandaloneDialog('scheduleNutritionPlan', () => import('./scheduleNutritionPlan.vue'))
}

/** The id of the client whose energy needs are shown. */
export const energyNeedsClientId = shallowRef<string>()
/** Shows the client's energy needs and answers to forms next to the open dialog. */
export const openClientNeeds = (clientId: string) => {
  energyNeedsClientId.value = clientId
  void openStandaloneDialog('clientInformationNutriModal', () => import('./clientInformationNutriModal.vue'))
}
