export { taxesOf } from './account'
export { amountInText, amountText } from './amountText'
export {
  paidFieldsOf,
  asPayer,
  clientOf,
  languageFor,
  openCardInvoice,
  openInvoicesOf,
  payerOf,
  refundedAmount,
  voidOpenInvoices,
} from './cardInvoices'
export {
  cardSubscription,
  daysLeft,
  discountOf,
  endOfNextPeriod,
  isDiscountValidAt,
  moveDiscount,
  periodIfPaidNow,
  type ContinuedPeriod,
} from './cardSubscriptions'
export {
  mailInvoice,
  mailLatePayment,
  mailRefusedRenewal,
  mailUnpaidEnd,
  mailWaitingInvoices,
  invoicePageUrl,
} from './invoiceMails'
export { paymentDay, zoneOfPlan } from './paymentDays'
export { payCardInvoice, takeCardPayment } from './ledger'
export { formerPayer } from './receipts'
export { accountOfTeam, accountToPay } from './seller'
export { buyerWith, buyOnce } from './cardSetups'
export { refuseHigherPrice } from './refuseHigherPrice'
export {
  activateSubscription,
  changeTerms,
  createSubscription,
  endSubscription,
  insertSubscription,
  keepFormerPlan,
  lastMomentToPay,
  removeSubscription,
  RENEWAL,
  restoreSubscription,
  resumeRenewal,
  setPeriodEnd,
  settleRenewal,
  startNextPeriod,
  storeServiceStart,
  stopRenewal,
  waitForService,
} from './subscriptionState'
