import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { isPaidOnItsDay } from '@/both/sessionVouchers'
import { refuse } from '../../connection/refuse'
import { usableVouchers, waitingDates } from '../agenda'

/** The voucher that the client wants to pay with. */
export function chosenVoucher({ _id: clientId }: Client, session: LiveSession, chosen?: string) {
  const voucher = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  // Nobody books more ahead than the next pack can pay.
  const isCovered =
    voucher && (isPaidOnItsDay(voucher, session) || waitingDates(clientId).length < Number(voucher.sessions))
  return isCovered ? voucher : refuse('noVoucher', 'Elige un bono con el que puedas pagar esta sesión.')
}
