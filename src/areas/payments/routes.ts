import { renderLayoutPayments, renderPage, type Screens } from '@/frame/render'

const summary = renderLayoutPayments(() => import('./traloPaySummary.vue'))

export const paymentScreens = {
  paymentsHome: renderLayoutPayments(() => import('./paymentsHome.vue')),
  traloPaySummary: summary,
  traloPay: summary,
  paymentsSales: renderLayoutPayments(() => import('./paymentsSales.vue')),
  paymentsInvoices: renderLayoutPayments(() => import('./paymentsInvoices.vue')),
  paymentsPayouts: renderLayoutPayments(() => import('./paymentsPayouts.vue')),
  externalPays: renderLayoutPayments(() => import('./externalPays.vue')),
  paymentsHelp: renderLayoutPayments(() => import('./paymentsHelp.vue')),
  openReceipt: renderPage(() => import('./printReceipts.vue')),
} satisfies Screens
