export { amountText } from './amountText'
export { openCardInvoice, payerOf, voidOpenInvoices, type CardInvoice } from './cardInvoices'
export {
  cancelCardSubscription,
  cardSubscription,
  createCardSubscription,
  endOfNext,
  type CardOutcome,
  type CardPrice,
  type CardSubscription,
} from './cards'
export { mailInvoice, urlOf } from './invoiceMails'
export { payCardInvoice, takeCardPayment } from './ledger'
export { buyerWith, buyOnce } from './cardSetups'
