import { renderPage, type Screens } from '@/frame/render'
import * as loginClientsTralo from './loginClientsTralo.vue'
import * as loginTralo from './loginTralo.vue'

/** The two sign-in pages are part of the main bundle, so that they open without loading more code. */
export const accountScreens = {
  loginTralo: renderPage(async () => loginTralo),
  loginClientsTralo: renderPage(async () => loginClientsTralo),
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
