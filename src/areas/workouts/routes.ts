import { renderLayoutLibrary, type Screens } from '@/frame/render'

export const workoutScreens = {
  libraryWorkouts: renderLayoutLibrary(() => import('./libraryWorkouts.vue')),
  libraryWorkoutsView: renderLayoutLibrary(() => import('./libraryWorkoutsView.vue')),
} satisfies Screens
