export { openInvoiceUrl } from './invoices'
export { startSubscription } from './starting'
