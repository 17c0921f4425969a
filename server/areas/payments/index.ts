export { cancelCardSubscription } from './cards'
export { takeCardPayment } from './ledger'
