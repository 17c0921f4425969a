import './dueRenewals'

export { refuseEndedPack, sellsEndedPack, zoneOfClient } from './expiry'
export { giveVoucher } from './giveVoucher'
export { nextPacksOf } from './nextPacks'
export {
  startPlanVouchers,
  endPlanRenewals,
  giveLatePacks,
  givePlanPacks,
  hadFirstMonth,
  pausePlanRenewals,
  renewPlanPacks,
  movePlanRenewals,
  createMissingRenewal,
} from './planVouchers'
export { storeNextVouchers } from './nextPlanVouchers'
export { packsBoughtWith, withdrawPacks } from './refunding'
export { removeRenewalsOf, renewByHand } from './renewals'
export { changeVoucher, removeUsedSession, returnSession, takeSession, findUsedSession } from './usedSessions'
