import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const approvalScreens = {
  libraryValidate: renderLayoutLibrary(
    () => import('./libraryValidate.vue'),
    () => import('./validateModals.vue'),
  ),
} satisfies Screens
