import { shallowRef } from 'vue'
import type { Client } from '@/both/contract/clients'
import type { ClientPlan } from '@/both/contract/nutritionPlans'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    scheduleNutritionPlan: true
    clientInformationNutriModal: true
  }
}

export const scheduledPlan = shallowRef<{ client: Client; plan: ClientPlan }>()
/** Puts one of the client's plans on days of the calendar. */
export const openPlanDays = (client: Client, plan: ClientPlan) => {
  scheduledPlan.value = { client, plan }
  void openBeside('scheduleNutritionPlan', () => import('./scheduleNutritionPlan.vue'))
}

/** Of the client. */
export const needsOf = shallowRef<string>()
/** Shows what a client needs and has answered, beside whatever is open. */
export const openClientNeeds = (clientId: string) => {
  needsOf.value = clientId
  void openBeside('clientInformationNutriModal', () => import('./clientInformationNutriModal.vue'))
}
