import { renderLayoutH, type Screens } from '@/core/routing/render'

export const settingsScreens: Screens = {
  editProfileProfessional: renderLayoutH(() => import('./editProfileProfessional.vue')),
}
