import type { Invoice } from '@/both/contract/payments'
import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    refundModal: true
  }
}

export const invoiceToRefund = sessionKey<Invoice>('invoiceToRefund')

/**
 * The refunded amounts of the invoices that were refunded in this window, in cents. The list may still show less, until
 * it is loaded again.
 */
export const refundedAmounts = new Map<string, number>()

export const openRefundModal = (invoice: Invoice) => {
  const { id, post_payment_credit_notes_amount: listed } = invoice
  const refunded = Math.max(listed, refundedAmounts.get(id) ?? 0)
  invoiceToRefund.set({ ...invoice, post_payment_credit_notes_amount: refunded })
  openDialog('refundModal', { staticBackdrop: true })
}
