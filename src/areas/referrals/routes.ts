import { renderLayoutH, renderPage, type Screens } from '@/frame/render'

export const referralScreens = {
  referrals: renderLayoutH(() => import('./referrals.vue')),
  referralDashboard: renderPage(() => import('./referralsDashboard.vue')),
} satisfies Screens
