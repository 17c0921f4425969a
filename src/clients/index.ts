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
export { newClientRecord } from './newClientRecord'
export { openNewClient } from './openNewClient'
export { fullName, getStringCollaborators, teamActive } from './people'
export { requirePhone } from './requirePhone'
export { statusPlan, subscriptionLabels } from './subscriptionLabels'

export const automationList = defineAsyncComponent(() => import('./automations/automationList.vue'))
export const editAutomationsModal = defineAsyncComponent(
  () => import('./automations/editAutomationsModal.vue'),
)
export const editAutomationsAddonsModal = defineAsyncComponent(
  () => import('./automations/editAutomationsAddonsModal.vue'),
)
