import { renderLayoutH, type Screens } from '@/frame/render'

export const playerScreens = {
  workoutView: renderLayoutH(() => import('./workoutView.vue')),
  cardioView: renderLayoutH(() => import('./cardioView.vue')),
  videoSessionView: renderLayoutH(() => import('./videoSessionView.vue')),
  completeWorkoutProfessional: renderLayoutH(() => import('./completeWorkoutProfessional.vue')),
} satisfies Screens
