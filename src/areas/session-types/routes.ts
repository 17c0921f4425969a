import { renderLayoutH, type Screens } from '@/core/routing/render'

export const sessionTypeScreens: Screens = {
  sessionTypes: renderLayoutH(
    () => import('./sessionTypesView.vue'),
    () => import('./sessionTypesModals.vue'),
  ),
}
