import { subscribe } from '@/core/connection'
import { renderPage, type Screens } from '@/frame/render'

export const signUpScreens = {
  checkout: {
    ...renderPage(() => import('./signupFormClients.vue')),
    askAhead({ subdomain }, { product }) {
      subscribe('exposedProfessionalBySubdomain', () => [String(subdomain)])
      if (product && product !== 'invitation') subscribe('subscriptionPlansById', () => [String(product)])
    },
  },
  checkoutCompleted: renderPage(() => import('./checkoutCompleted.vue')),
  checkoutNoVacancies: renderPage(() => import('./checkoutNoVacancies.vue')),
  errorLinkProduct: renderPage(() => import('./errorLinkProduct.vue')),
  downloadApp: renderPage(() => import('./AppRedirect.vue')),
  termsConditions: renderPage(() => import('./legal/termsConditions.vue')),
  privacyPolicy: renderPage(() => import('./legal/privacyPolicy.vue')),
  cookiesPolicy: renderPage(() => import('./legal/cookiesPolicy.vue')),
} satisfies Screens
