import type { SessionVoucher, UsedSession } from '@/both/contract/vouchers'
import { randomId } from '@/both/ids'
import { heirOf, usedOf } from '@/both/sessionVouchers'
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

const vouchersOf = (clientId: string) => db.Clients.findOne(clientId)?.subscriptionData.sessionVouchers ?? []

/** What a pack remembers of a session that was paid with it, until that is given back. */
export const usedWith = (clientId: string, voucherId?: string, redeemId?: string) =>
  vouchersOf(clientId)
    .find(({ id }) => id === voucherId)
    ?.redeemDates?.find(({ id }) => id === redeemId)

/** The session was not held, or nobody has to pay for it: the pack itself has it again. */
export const forgetUse = (clientId: string, voucherId: string, redeemId?: string) =>
  changeVoucher(clientId, voucherId, voucher => {
    voucher.consumedSessions = Math.max(0, usedOf(voucher) - 1)
    voucher.redeemDates = voucher.redeemDates?.filter(({ id }) => id !== redeemId)
  })

/**
 * Gives a session back, and tells which pack has it: when the one that paid has ended, the one that renewed it. What
 * was given back already stays as it is; of old bookings the pack has no entry.
 */
export function returnSession(clientId: string, voucherId: string, redeemId?: string) {
  if (redeemId && !usedWith(clientId, voucherId, redeemId)) return voucherId
  const heir = heirOf(vouchersOf(clientId), voucherId, now())
  forgetUse(clientId, voucherId, redeemId)
  if (!heir) return voucherId
  changeVoucher(clientId, heir.id, voucher => {
    if (heir.id === voucherId) delete voucher.goToHistory
    else voucher.returnedSessions = (voucher.returnedSessions ?? 0) + 1
  })
  return heir.id
}
