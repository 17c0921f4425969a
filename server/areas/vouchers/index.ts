import './dueRenewals'

export { refuseEndedPack, sellsEndedPack, zoneOfClient } from './ending'
export { giveVoucher } from './giving'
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
  takeUpRenewal,
} from './ofPlans'
export { storeNextVouchers } from './planAhead'
export { packsBoughtWith, withdrawPacks } from './refunding'
export { removeRenewalsOf, renewByHand } from './renewing'
export { changeVoucher, forgetUse, returnSession, takeSession, usedWith } from './using'
