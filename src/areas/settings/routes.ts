import { renderLayoutH, type Screens } from '@/core/routing/render'

export const settingsScreens = {
  editProfileProfessional: renderLayoutH(() => import('./editProfileProfessional.vue')),
} satisfies Screens
