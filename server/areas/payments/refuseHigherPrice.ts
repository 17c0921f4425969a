import { costsMore } from '@/both/planCharges'
import { refuse } from '../../rights/refuse'

type Payments = number | readonly number[]

/**
 * Throws if one of the payments is higher than the page has shown. `payments` and `shown` are in cents: a single
 * payment, or a list in the order in which they are made. Pages of older versions of the application do not send
 * `shown`.
 */
export function refuseHigherPrice(payments: Payments, shown?: Payments) {
  if (shown !== undefined && costsMore([payments].flat(), [shown].flat())) refuse('dearer')
}
