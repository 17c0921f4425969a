import { renderPage, type Screens } from '@/core/routing/render'

export const paymentScreens: Screens = {
  openReceipt: renderPage(() => import('./printReceipts.vue')),
}
