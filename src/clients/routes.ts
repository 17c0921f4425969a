import { onlyFor, renderLayoutH, renderLayoutProgram } from '@/core/routing/render'

export const clientScreens = onlyFor('professional,collaborator', {
  clientTags: renderLayoutH(
    () => import('./tags/adminTags.vue'),
    () => import('./tags/tagsModals.vue'),
  ),
  clientInformation: renderLayoutProgram(
    () => import('./record/clientInformation.vue'),
    () => import('./record/clientInformationModals.vue'),
  ),
  clients: renderLayoutH(
    () => import('./clients.vue'),
    () => import('./clientsModals.vue'),
  ),
  leads: renderLayoutH(() => import('./leads.vue')),
})
