import { renderLayoutH, renderLayoutLibrary, type Screens } from '@/frame/render'

export const programScreens = {
  libraryPrograms: renderLayoutLibrary(() => import('./libraryPrograms.vue')),
  libraryProgramsView: renderLayoutH(() => import('./libraryProgramsView.vue')),
} satisfies Screens
