import type { SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { worthOf } from '@/both/sessionVouchers'
import { db } from '../../store/store'
import { endOf, zoneOfClient } from './ending'
import { addVoucher, setVoucherScheduleTask } from './renewing'

/** Of packs that a product gives. */
export type Origin = Pick<SessionVoucher, 'generatedBy' | 'sessionVoucherId' | 'invoice'>

/** Gives a client a pack, and sees to its renewals. Belongs into a transaction. */
export function giveVoucher(clientId: string, content: VoucherContent, origin: Origin = {}): SessionVoucher {
  const { renew, expirationDays } = content
  const { categorySession, ...worth } = worthOf(content)
  const pack = { ...worth, ...(categorySession?.length && { categorySession }), ...origin }
  return addVoucher(clientId, {
    ...pack,
    ...(renew && setVoucherScheduleTask(clientId, pack, renew)),
    ...endOf(content, zoneOfClient(db.Clients.findOne(clientId)!)),
    ...(expirationDays && { expirationDays }),
  })
}
