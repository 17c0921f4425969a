import { onlyFor, renderLayoutH } from '@/core/routing/render'

export const sessionTypeScreens = onlyFor('professional', {
  sessionTypes: renderLayoutH(
    () => import('./sessionTypesView.vue'),
    () => import('./sessionTypesModals.vue'),
  ),
})
