import { defineAsyncComponent } from 'vue'

export { checkVersion, linkToStores, needUpdate } from './appUpdate'
export {
  addonsAutomations,
  automations,
  editPlan,
  editProduct,
  openAddonAutomations,
  openPlanAutomations,
} from './automations/handOver'
export { newClientRecord } from './newClient/newClientRecord'
export { openNewClient } from './newClient/openNewClient'
export { getStringCollaborators, teamActive } from './people'
export { requirePhone } from './requirePhone'
export { statusPlan, subscriptionLabels } from './subscriptionLabels'

export const AutomationList = defineAsyncComponent(() => import('./automations/automationList.vue'))
export const EditAutomationsModal = defineAsyncComponent(
  () => import('./automations/editAutomationsModal.vue'),
)
export const EditAutomationsAddonsModal = defineAsyncComponent(
  () => import('./automations/editAutomationsAddonsModal.vue'),
)
