import { renderLayoutH, renderLayoutLibrary, type Screens } from '@/frame/render'

export const formScreens = {
  libraryInitialForm: renderLayoutLibrary(() => import('./libraryInitialForm.vue')),
  completeInitialForm: renderLayoutH(() => import('./completeInitialForm.vue')),
  completeOtherForm: renderLayoutH(() => import('./completeOtherForm.vue')),
} satisfies Screens
