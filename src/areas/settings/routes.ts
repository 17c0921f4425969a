import { renderLayoutH, type Screens } from '@/frame/render'

export const settingsScreens = {
  editProfileProfessional: renderLayoutH(() => import('./editProfileProfessional.vue')),
} satisfies Screens
