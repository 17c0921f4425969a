import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const exerciseScreens = {
  libraryExercises: renderLayoutLibrary(
    () => import('./libraryExercises.vue'),
    () => import('./viewExerciseModal.vue'),
  ),
} satisfies Screens
