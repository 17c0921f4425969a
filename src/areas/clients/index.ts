import { defineAsyncComponent } from 'vue'

// Used by the area `products`, because plans and add-ons can have automations.
export { openAddonAutomations, openPlanAutomations } from './automations/openers'
export const AutomationList = defineAsyncComponent(() => import('./automations/AutomationList.vue'))
export const EditAutomationsModal = defineAsyncComponent(
  () => import('./automations/editAutomationsModal.vue'),
)
export const EditAutomationsAddonsModal = defineAsyncComponent(
  () => import('./automations/editAutomationsAddonsModal.vue'),
)
/** The tabs above all pages about clients. */
export const ClientsNavbar = defineAsyncComponent(() => import('./ClientsNavbar.vue'))
/** Returns the client whose id is in the address of the page. */
export { useClient } from './record/client'
export { openClientNotes } from './record/openers'
export const ClientNotesModal = defineAsyncComponent(() => import('./record/clientNotesModal.vue'))
/** Lists the invitations, and shows which of the invited people have signed up. */
export const InvitationsGrid = defineAsyncComponent(() => import('./list/InvitationsGrid.vue'))
/** Lists the forms that a client has received, with buttons that open the answers. */
export const ClientFormList = defineAsyncComponent(() => import('./record/ClientFormList.vue'))
