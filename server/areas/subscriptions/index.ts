export { readmit } from './billing'
export { openInvoiceOf, openInvoiceUrl } from './invoices'
export { startSubscription } from './starting'
