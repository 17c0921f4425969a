import { costsMore } from '@/both/planCharges'
import { refuse } from '../../connection/refuse'

type Payments = number | readonly number[]

/**
 * Throws if a payment is higher than the one that the page showed. Both are in cents: one payment, or a list in the
 * order of payment. Older pages do not send `shown`.
 */
export function refuseDearer(payments: Payments, shown?: Payments) {
  if (shown !== undefined && costsMore([payments].flat(), [shown].flat()))
    refuse('dearer', 'El precio ha cambiado mientras tanto. Míralo antes de seguir.')
}
