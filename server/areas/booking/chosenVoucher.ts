import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { isPaidOnItsDay } from '@/both/sessionVouchers'
import { refuse } from '../../connection/refuse'
import { usableVouchers, waitingDates } from '../agenda'
import { timeOfNextPack } from '../vouchers'

/** The voucher that the client wants to pay with. */
export function chosenVoucher({ _id: clientId }: Client, session: LiveSession, chosen?: string) {
  const voucher = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (voucher && isPaidOnItsDay(voucher, session)) return voucher
  const time = voucher && timeOfNextPack(voucher, session.date)
  if (!time) return refuse('noVoucher', 'Elige un bono con el que puedas pagar esta sesión.')
  const { from, until } = time
  const waiting = waitingDates(clientId).filter(({ date }) => (!from || from <= date) && date < until)
  // Nobody books more ahead than the pack of that time can pay.
  if (waiting.length >= Number(voucher.sessions))
    return refuse('nextVoucherFull', 'Tus otras reservas ya gastan todas las sesiones del próximo bono.')
  return voucher
}
