import { onlyFor, renderLayoutH, renderLayoutProgram } from '@/core/routing/render'

const ownersScreens = onlyFor('professional', {
  clientTags: renderLayoutH(
    () => import('./tags/adminTags.vue'),
    () => import('./tags/tagsModals.vue'),
  ),
  leads: renderLayoutH(() => import('./leads/leads.vue')),
})

export const clientScreens = {
  ...ownersScreens,
  ...onlyFor('professional,collaborator', {
    clientInformation: renderLayoutProgram(
      () => import('./record/clientInformation.vue'),
      () => import('./record/clientInformationModals.vue'),
    ),
    clients: renderLayoutH(
      () => import('./list/clients.vue'),
      () => import('./list/clientsModals.vue'),
    ),
  }),
}
