import './dueRenewals'

export { endedPack, refuseEndedPack, zoneOfClient } from './ending'
export { giveVoucher } from './giving'
export { onNewPack } from './newPacks'
export { countPlanPacks, endPlanRenewals, givePlanPacks, renewPlanPacks } from './ofPlans'
export { packsBoughtWith, withdrawPacks } from './refunding'
export { removeRenewalsOf } from './renewing'
export { changeVoucher, returnSession, takeSession, usedWith } from './using'
