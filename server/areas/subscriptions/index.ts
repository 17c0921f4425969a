export { unarchiveClient } from './billing'
export { openInvoiceOf, openInvoiceUrl } from './invoices'
export { startSubscription } from './startSubscription'
