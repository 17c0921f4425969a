import { renderLayoutH, renderLayoutProgram, type Screens } from '@/frame/render'
import { preloadClients } from './list/clientPage'

export const clientScreens = {
  clients: {
    ...renderLayoutH(
      () => import('./list/clients.vue'),
      () => import('./list/clientsModals.vue'),
    ),
    askAhead: preloadClients,
  },
  clientTags: renderLayoutH(
    () => import('./tags/adminTags.vue'),
    () => import('./tags/tagsModals.vue'),
  ),
  leads: renderLayoutH(() => import('./leads/leads.vue')),
  clientInformation: renderLayoutProgram(
    () => import('./record/clientInformation.vue'),
    () => import('./record/clientInformationModals.vue'),
  ),
} satisfies Screens
