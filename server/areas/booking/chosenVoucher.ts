import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { isSameRenewal, isValidOnDayOf, type Paid } from '@/both/sessionVouchers'
import { refuse } from '../../rights/refuse'
import { vouchersForSessions, pendingPayment, usableVouchers, sessionsAwaitingVoucher } from '../agenda'

/** Returns the voucher that the client has chosen. Throws if it can't pay for the session. */
export function chosenVoucher({ _id: clientId }: Client, session: LiveSession, voucherId?: string) {
  const voucher = usableVouchers(session, clientId).find(({ id }) => id === voucherId)
  if (!voucher) return refuse('noVoucher')
  if (isValidOnDayOf(voucher, session)) return voucher
  const place = { ...session, participantsLog: [{ clientId, canceled: false, ...pendingPayment(voucher) }] }
  /** Counts the sessions that future renewals of `voucher` will pay. */
  const countPaid = (dates: readonly Paid[]) =>
    [...vouchersForSessions(clientId, dates)].filter(
      ([{ date }, payer]) => isSameRenewal(payer, voucher) && payer.comesAt && payer.comesAt <= date,
    ).length
  const waiting = sessionsAwaitingVoucher(clientId)
  // Clients can't book more sessions than the next voucher will pay for.
  if (countPaid([...waiting, place]) <= countPaid(waiting)) return refuse('nextVoucherFull')
  return voucher
}
