import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { isPaidOnItsDay } from '@/both/sessionVouchers'
import { refuse } from '../../connection/refuse'
import { payersOf, usableVouchers, waitingDates } from '../agenda'
import { nextPacksOf } from '../vouchers'

/** The voucher that the client wants to pay with. */
export function chosenVoucher({ _id: clientId }: Client, session: LiveSession, chosen?: string) {
  const voucher = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (voucher && isPaidOnItsDay(voucher, session)) return voucher
  const [next] = voucher ? nextPacksOf(clientId, [voucher], session) : []
  if (!next) return refuse('noVoucher', 'Elige un bono con el que puedas pagar esta sesión.')
  const payers = [...payersOf(clientId, waitingDates(clientId)).values()]
  // Nobody books more ahead than the pack of that time can pay.
  if (payers.filter(payer => payer.next?.first === next.key).length >= next.sessions)
    return refuse('nextVoucherFull', 'Tus otras reservas ya gastan todas las sesiones del próximo bono.')
  return voucher
}
