import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const libraryScreens: Screens = {
  libraryValidate: renderLayoutLibrary(
    () => import('./libraryValidate.vue'),
    () => import('./validateModals.vue'),
  ),
}
