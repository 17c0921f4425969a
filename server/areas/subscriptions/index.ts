export { readmit } from './billing'
export { openInvoiceUrl } from './invoices'
export { startSubscription } from './starting'
