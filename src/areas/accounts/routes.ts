import { renderPage, type Screens } from '@/frame/render'

export const accountScreens = {
  loginTralo: renderPage(() => import('./loginTralo.vue')),
  loginClientsTralo: renderPage(() => import('./loginClientsTralo.vue')),
  forgotPwdTralo: renderPage(() => import('./forgotPwdTralo.vue')),
  confirmEmail: renderPage(() => import('./confirmEmail.vue')),
  invitationCollaborators: renderPage(() => import('./invitationCollaborators.vue')),
  completeProfileProfessionals: renderPage(() => import('./onboarding/completeProfileProfessionals.vue')),
  completeProfileProfessionalsHeavy: renderPage(
    () => import('./onboarding/completeProfileProfessionalsHeavy.vue'),
  ),
  register: renderPage(() => import('./registerTralo.vue')),
  registerPlatform: renderPage(() => import('./registerTraloHeavy.vue')),
  resetPassword: renderPage(() => import('./resetPassword.vue')),
} satisfies Screens
