import type { SessionVoucher, UsedSession } from '@/both/contract/vouchers'
import { randomId } from '@/both/ids'
import { usedOf } from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { db } from '../../store/store'

export const changeVoucher = (clientId: string, voucherId: string, edit: (draft: SessionVoucher) => void) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    const voucher = subscriptionData.sessionVouchers?.find(({ id }) => id === voucherId)
    if (!voucher) return
    edit(voucher)
    voucher.updatedAt = now()
  })

/** Takes a session off a pack, which remembers it under the id that this gives. */
export function takeSession(clientId: string, voucherId: string, session: Omit<UsedSession, 'id'>) {
  const id = randomId()
  changeVoucher(clientId, voucherId, voucher => {
    voucher.consumedSessions = usedOf(voucher) + 1
    voucher.redeemDates = [...(voucher.redeemDates ?? []), { id, ...session }]
  })
  return id
}

/** What was given back already stays as it is; of old bookings the pack has no entry. */
export const returnSession = (clientId: string, voucherId: string, redeemId?: string) =>
  changeVoucher(clientId, voucherId, voucher => {
    const { redeemDates = [] } = voucher
    if (redeemId && !redeemDates.some(({ id }) => id === redeemId)) return
    voucher.consumedSessions = Math.max(0, usedOf(voucher) - 1)
    if (redeemId) voucher.redeemDates = redeemDates.filter(({ id }) => id !== redeemId)
  })
