import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const approvalScreens: Screens = {
  libraryValidate: renderLayoutLibrary(
    () => import('./libraryValidate.vue'),
    () => import('./validateModals.vue'),
  ),
}
