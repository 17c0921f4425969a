import type { Invoice } from '@/both/contract/payments'
import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    refundModal: true
  }
}

export const invoiceToRefund = sessionKey<Invoice>('invoiceToRefund')

export const openRefundModal = (invoice: Invoice) => {
  invoiceToRefund.set(invoice)
  openDialog('refundModal', { staticBackdrop: true })
}
