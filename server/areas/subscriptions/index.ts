export { openInvoiceOf, openInvoiceUrl } from './invoices'
export { unarchiveClient } from './paidContent'
export { startSubscription } from './startSubscription'
