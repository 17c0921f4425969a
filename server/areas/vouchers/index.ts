export { refuseEndedPack, zoneOfClient } from './ending'
export { giveVoucher } from './giving'
export { endPlanRenewals, removeRenewalsOf } from './renewing'
export { returnSession, takeSession } from './using'
