import { defineAsyncComponent } from 'vue'

// Plans and add-ons have automations, too.
export {
  addonsAutomations,
  automations as planAutomations,
  editPlan,
  editProduct,
  openAddonAutomations,
  openPlanAutomations,
} from './automations/handOver'
export const AutomationList = defineAsyncComponent(() => import('./automations/AutomationList.vue'))
export const EditAutomationsModal = defineAsyncComponent(
  () => import('./automations/editAutomationsModal.vue'),
)
export const EditAutomationsAddonsModal = defineAsyncComponent(
  () => import('./automations/editAutomationsAddonsModal.vue'),
)
/** The tabs above all pages about clients. */
export const ClientsNavbar = defineAsyncComponent(() => import('./ClientsNavbar.vue'))
/** The client whose id is in the address of the page. */
export { useClient } from './record/client'
export { openClientNotes } from './record/session'
export const ClientNotesModal = defineAsyncComponent(() => import('./record/clientNotesModal.vue'))
/** Lists the invited people, and who of them has signed up. */
export const InvitationsGrid = defineAsyncComponent(() => import('./list/InvitationsGrid.vue'))
/** Lists the forms that a client has received, and their answers. */
export const ClientFormList = defineAsyncComponent(() => import('./record/ClientFormList.vue'))
