import { renderPage } from '@/core/routing/render'

export const accountScreens = {
  loginTralo: renderPage(() => import('./loginTralo.vue')),
  loginClientsTralo: renderPage(() => import('./loginClientsTralo.vue')),
  forgotPwdTralo: renderPage(() => import('./forgotPwdTralo.vue')),
  register: renderPage(() => import('./registerTralo.vue')),
  resetPassword: renderPage(() => import('./resetPassword.vue')),
}
