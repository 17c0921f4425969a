export { buyOnce } from './cardSetups'
export { cancelCardSubscription } from './cards'
export { takeCardPayment } from './ledger'
