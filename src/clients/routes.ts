import { renderLayoutH, renderLayoutProgram } from '@/core/routing/render'

export const clientScreens = {
  clientInformation: renderLayoutProgram(
    () => import('./record/clientInformation.vue'),
    () => import('./record/clientInformationModals.vue'),
  ),
  clients: renderLayoutH(
    () => import('./clients.vue'),
    () => import('./clientsModals.vue'),
  ),
}
