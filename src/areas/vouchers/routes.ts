import { renderLayoutH, type Screens } from '@/core/routing/render'

export const voucherScreens: Screens = {
  viewHistorySessionVouchers: renderLayoutH(() => import('./viewHistorySessionVouchers.vue')),
}
