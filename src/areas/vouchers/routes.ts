import { renderLayoutH, type Screens } from '@/core/routing/render'

export const voucherScreens = {
  viewHistorySessionVouchers: renderLayoutH(() => import('./viewHistorySessionVouchers.vue')),
} satisfies Screens
