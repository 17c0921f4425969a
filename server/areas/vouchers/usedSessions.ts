import type { SessionVoucher, UsedSession } from '@/both/contract/vouchers'
import { randomId } from '@/both/ids'
import { findRefundVoucher, usedOf } from '@/both/sessionVouchers'
import type { Caller } from '../../rights/caller'
import { now } from '../../time/clock'
import { db } from '../../store/store'

export const changeVoucher = (clientId: string, voucherId: string, edit: (draft: SessionVoucher) => void) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    const voucher = subscriptionData.sessionVouchers?.find(({ id }) => id === voucherId)
    if (!voucher) return
    edit(voucher)
    voucher.updatedAt = now()
  })

/** Uses a session of a voucher. Returns the id of the new entry in `redeemDates`. */
export function takeSession(clientId: string, voucherId: string, session: Omit<UsedSession, 'id'>) {
  const id = randomId()
  changeVoucher(clientId, voucherId, voucher => {
    voucher.consumedSessions = usedOf(voucher) + 1
    voucher.redeemDates = [...(voucher.redeemDates ?? []), { id, ...session }]
  })
  return id
}

type UseHandler = (caller: Caller, clientId: string, voucher: SessionVoucher, used: UsedSession) => void
const useHandlers: UseHandler[] = []
/** Registers a function that runs when a team member uses a session by hand, in the same transaction. */
export const onUseByHand = (handler: UseHandler) => void useHandlers.push(handler)
/** Uses a session of a voucher for a team member who has entered it by hand. */
export function takeByHand(
  caller: Caller,
  clientId: string,
  voucher: SessionVoucher,
  session: Omit<UsedSession, 'id'>,
) {
  const used = { ...session, isByHand: true }
  const id = takeSession(clientId, voucher.id, used)
  for (const handle of useHandlers) handle(caller, clientId, voucher, { id, ...used })
}

const vouchersOf = (clientId: string) => db.Clients.findOne(clientId)?.subscriptionData.sessionVouchers ?? []

/** Returns the entry that a voucher stores for a used session, or undefined if the voucher has got the session back. */
export const findUsedSession = (clientId: string, voucherId?: string, redeemId?: string) =>
  vouchersOf(clientId)
    .find(({ id }) => id === voucherId)
    ?.redeemDates?.find(({ id }) => id === redeemId)

/** Deletes the entry of a used session from its voucher, so that the client can use the session again. */
export const removeUsedSession = (clientId: string, voucherId: string, redeemId?: string) =>
  changeVoucher(clientId, voucherId, voucher => {
    voucher.consumedSessions = Math.max(0, usedOf(voucher) - 1)
    voucher.redeemDates = voucher.redeemDates?.filter(({ id }) => id !== redeemId)
  })

/**
 * Gives a used session back to its voucher or, if this voucher has ended, to the voucher that has renewed it. Returns
 * the id of the voucher that has the session now. Does nothing if the session was already given back. `redeemId` is
 * undefined for bookings in old data.
 */
export function returnSession(clientId: string, voucherId: string, redeemId?: string) {
  if (redeemId && !findUsedSession(clientId, voucherId, redeemId)) return voucherId
  const receiver = findRefundVoucher(vouchersOf(clientId), voucherId, now())
  removeUsedSession(clientId, voucherId, redeemId)
  if (!receiver) return voucherId
  changeVoucher(clientId, receiver.id, voucher => {
    delete voucher.goToHistory
    if (receiver.id !== voucherId) voucher.returnedSessions = (voucher.returnedSessions ?? 0) + 1
  })
  return receiver.id
}
