import './dueRenewals'

export { refuseEndedPack, zoneOfClient } from './ending'
export { giveVoucher } from './giving'
export { countPlanPacks, endPlanRenewals, givePlanPacks, renewPlanPacks } from './ofPlans'
export { removeRenewalsOf } from './renewing'
export { returnSession, takeSession } from './using'
