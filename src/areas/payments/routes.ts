import { renderPage } from '@/core/routing/render'

export const paymentScreens = {
  openReceipt: renderPage(() => import('./printReceipts.vue')),
}
