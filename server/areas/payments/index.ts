export { taxesOf } from './account'
export { amountText } from './amountText'
export {
  arrivalOf,
  asPayer,
  clientOf,
  languageFor,
  openCardInvoice,
  openInvoicesOf,
  payerOf,
  voidOpenInvoices,
} from './cardInvoices'
export {
  cancelCardSubscription,
  cardSubscription,
  createCardSubscription,
  endOfNext,
  laterByMonths,
} from './cards'
export { mailInvoice, mailLatePayment, mailRefusedRenewal, mailUnpaidEnd, urlOf } from './invoiceMails'
export { paymentDay, zoneOfPlan } from './paymentDays'
export { payCardInvoice, takeCardPayment } from './ledger'
export { formerPayer } from './receipts'
export { buyerWith, buyOnce } from './cardSetups'
export { refuseDearer } from './pricesOnShow'
