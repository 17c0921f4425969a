import { renderLayoutH, renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const programScreens: Screens = {
  libraryPrograms: renderLayoutLibrary(() => import('./libraryPrograms.vue')),
  libraryProgramsView: renderLayoutH(() => import('./libraryProgramsView.vue')),
}
