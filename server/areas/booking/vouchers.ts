import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { isPaidOnItsDay } from '@/both/sessionVouchers'
import { refuse } from '../../connection/refuse'
import { usableVouchers, waitingDates } from '../agenda'
import { timeOfNextPack } from '../vouchers'

/** Nobody books more ahead than the pack of that time can pay. */
function willBePaid(clientId: string, session: LiveSession, voucher: SessionVoucher) {
  const time = timeOfNextPack(voucher, session.date)
  if (!time) return false
  const { from, until } = time
  const waiting = waitingDates(clientId).filter(({ date }) => (!from || from <= date) && date < until)
  return waiting.length < Number(voucher.sessions)
}

/** The voucher that the client wants to pay with. */
export function chosenVoucher({ _id: clientId }: Client, session: LiveSession, chosen?: string) {
  const voucher = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (!voucher) return refuse('noVoucher', 'Elige un bono con el que puedas pagar esta sesión.')
  if (isPaidOnItsDay(voucher, session) || willBePaid(clientId, session, voucher)) return voucher
  return refuse('nextVoucherFull', 'Tu próximo bono no llega para esta sesión. Habla con tu entrenador.')
}
