import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { isPaidOnItsDay } from '@/both/sessionVouchers'
import { refuse } from '../../connection/refuse'
import { usableVouchers, waitingDates } from '../agenda'
import { nextPackOf } from '../vouchers'

/** The voucher that the client wants to pay with. */
export function chosenVoucher({ _id: clientId }: Client, session: LiveSession, chosen?: string) {
  const voucher = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (voucher && isPaidOnItsDay(voucher, session)) return voucher
  const next = voucher && nextPackOf(clientId, voucher, session)
  if (!next) return refuse('noVoucher', 'Elige un bono con el que puedas pagar esta sesión.')
  const { since, until, sessions } = next
  const waiting = waitingDates(clientId).filter(({ date }) => (!since || since <= date) && +date < until)
  // Nobody books more ahead than the pack of that time can pay.
  if (waiting.length >= sessions)
    return refuse('nextVoucherFull', 'Tus otras reservas ya gastan todas las sesiones del próximo bono.')
  return voucher
}
