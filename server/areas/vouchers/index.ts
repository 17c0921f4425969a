export { zoneOfClient } from './ending'
export { giveVoucher } from './giving'
export { removeRenewalsOf } from './renewing'
export { returnSession, takeSession } from './using'
