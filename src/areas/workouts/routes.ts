import { renderLayoutLibrary, type Screens } from '@/core/routing/render'

export const workoutScreens: Screens = {
  libraryWorkouts: renderLayoutLibrary(() => import('./libraryWorkouts.vue')),
  libraryWorkoutsView: renderLayoutLibrary(() => import('./libraryWorkoutsView.vue')),
}
