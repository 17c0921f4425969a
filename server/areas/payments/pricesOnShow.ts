import { isDearer } from '@/both/planCharges'
import { refuse } from '../../connection/refuse'

type Payments = number | readonly number[]

/** Nobody pays more than what was on show, in cents: one payment, or all in their order. Older pages don't say what that was. */
export function refuseDearer(payments: Payments, shown?: Payments) {
  if (shown !== undefined && isDearer([payments].flat(), [shown].flat()))
    refuse('dearer', 'El precio ha cambiado mientras tanto. Míralo antes de seguir.')
}
