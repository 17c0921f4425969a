import { defineAsyncComponent } from 'vue'

// Plans and add-ons carry automations, too.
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
/** The tabs of everything that has to do with clients. */
export const ClientsNavbar = defineAsyncComponent(() => import('./ClientsNavbar.vue'))
/** Of the address, for everything that belongs to a client's file. */
export { useClient } from './record/client'
export { openClientNotes } from './record/session'
export const ClientNotesModal = defineAsyncComponent(() => import('./record/clientNotesModal.vue'))
/** Who was invited, and who has come. */
export const InvitationsGrid = defineAsyncComponent(() => import('./list/InvitationsGrid.vue'))
/** What a client was asked and has answered. */
export const ClientFormList = defineAsyncComponent(() => import('./record/ClientFormList.vue'))
