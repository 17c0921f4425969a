import './dueRenewals'

export { refuseEndedVoucher, sellsEndedVoucher, zoneOfClient } from './expiry'
export { giveVoucher } from './giveVoucher'
export { nextVouchersOf } from './nextVouchers'
export {
  startPlanVouchers,
  endPlanRenewals,
  giveLateVouchers,
  givePlanVouchers,
  hadFirstMonth,
  pausePlanRenewals,
  renewPlanVouchers,
  movePlanRenewals,
  createMissingRenewal,
  voucherOffersFor,
} from './planVouchers'
export { storeNextVouchers } from './nextPlanVouchers'
export { invoiceOfPeriod, vouchersBoughtWith, afterRefund } from './refunding'
export { removeRenewalsOf, renewByHand } from './renewals'
export {
  changeVoucher,
  findUsedSession,
  onUseByHand,
  removeUsedSession,
  returnSession,
  takeSession,
} from './usedSessions'
