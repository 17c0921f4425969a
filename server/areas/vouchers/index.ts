import './dueRenewals'

export { endedPack, refuseEndedPack, withoutEndedPack, zoneOfClient } from './ending'
export { giveVoucher } from './giving'
export { timeOfNextPack } from './nextPacks'
export {
  countPlanPacks,
  endPlanRenewals,
  giveLatePacks,
  givePlanPacks,
  hadFirstMonth,
  pausePlanRenewals,
  renewPlanPacks,
  movePlanRenewals,
} from './ofPlans'
export { packsBoughtWith, withdrawPacks } from './refunding'
export { removeRenewalsOf } from './renewing'
export { changeVoucher, forgetUse, returnSession, takeSession, usedWith } from './using'
