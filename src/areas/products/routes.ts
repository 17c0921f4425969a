import { renderLayoutPayments, type Screens } from '@/frame/render'

export const productScreens = {
  paymentsPlans: renderLayoutPayments(() => import('./paymentsPlans.vue')),
  paymentsAddons: renderLayoutPayments(() => import('./paymentsAddons.vue')),
  paymentsCoupons: renderLayoutPayments(() => import('./paymentsCoupons.vue')),
} satisfies Screens
