import { renderLayoutLibrary, type Screens } from '@/frame/render'

export const exerciseScreens = {
  libraryExercises: renderLayoutLibrary(
    () => import('./libraryExercises.vue'),
    () => import('./viewExerciseModal.vue'),
  ),
} satisfies Screens
