import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { isOneOf, isPaidOnItsDay, type Paid } from '@/both/sessionVouchers'
import { refuse } from '../../connection/refuse'
import { payersOf, promiseOf, usableVouchers, waitingDates } from '../agenda'

/** The voucher that the client wants to pay with. */
export function chosenVoucher({ _id: clientId }: Client, session: LiveSession, chosen?: string) {
  const voucher = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (!voucher) return refuse('noVoucher', 'Elige un bono con el que puedas pagar esta sesión.')
  if (isPaidOnItsDay(voucher, session)) return voucher
  const place = { ...session, participantsLog: [{ clientId, canceled: false, ...promiseOf(voucher) }] }
  /** How many dates are paid by packs that follow on it, and are there by then. */
  const countPaid = (dates: readonly Paid[]) =>
    [...payersOf(clientId, dates)].filter(
      ([{ date }, payer]) => isOneOf(payer, voucher) && payer.comesAt && payer.comesAt <= date,
    ).length
  const waiting = waitingDates(clientId)
  // Nobody books more ahead than the pack of that time can pay.
  if (countPaid([...waiting, place]) <= countPaid(waiting))
    return refuse('nextVoucherFull', 'Tus otras reservas ya gastan todas las sesiones del próximo bono.')
  return voucher
}
