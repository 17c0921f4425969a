import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import { refuse } from '../../connection/refuse'
import { usableVouchers } from '../agenda'

/** The voucher that the client wants to pay with. */
export const chosenVoucher = (client: Client, session: LiveSession, chosen?: string) =>
  usableVouchers(session, client._id).find(({ id }) => id === chosen) ??
  refuse('noVoucher', 'Elige un bono con el que puedas pagar esta sesión.')
