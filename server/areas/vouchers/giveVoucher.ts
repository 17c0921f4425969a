import type { SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { sharedFieldsOf } from '@/both/sessionVouchers'
import { db } from '../../store/store'
import { endOf, zoneOfClient } from './expiry'
import { addVoucher, setVoucherScheduleTask } from './renewals'

/** The product that included the voucher, and the invoice with which it was paid. */
export type Origin = Pick<SessionVoucher, 'generatedBy' | 'sessionVoucherId' | 'invoice'>

/** Gives a client a voucher, and plans its renewals. Call it inside a transaction. */
export function giveVoucher(clientId: string, content: VoucherContent, origin: Origin = {}): SessionVoucher {
  const { renew, expirationDays } = content
  const { categorySession, ...worth } = sharedFieldsOf(content)
  const sharedFields = { ...worth, ...(categorySession?.length && { categorySession }), ...origin }
  return addVoucher(clientId, {
    ...sharedFields,
    ...(renew && setVoucherScheduleTask(clientId, sharedFields, renew)),
    ...endOf(content, zoneOfClient(db.Clients.findOne(clientId)!)),
    ...(expirationDays && { expirationDays }),
  })
}
