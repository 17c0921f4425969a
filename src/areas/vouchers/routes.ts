import { renderLayoutH, type Screens } from '@/frame/render'

export const voucherScreens = {
  viewHistorySessionVouchers: renderLayoutH(() => import('./viewHistorySessionVouchers.vue')),
} satisfies Screens
