import { renderLayoutLibrary, type Screens } from '@/frame/render'

export const approvalScreens = {
  libraryValidate: renderLayoutLibrary(
    () => import('./libraryValidate.vue'),
    () => import('./validateModals.vue'),
  ),
} satisfies Screens
