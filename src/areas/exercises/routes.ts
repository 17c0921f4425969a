import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const exerciseScreens: Screens = {
  libraryExercises: renderLayoutLibrary(
    () => import('./libraryExercises.vue'),
    () => import('./viewExerciseModal.vue'),
  ),
}
