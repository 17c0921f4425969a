import { hasEnded } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import type { CardSubscription } from '../../store/serverTables'
import { periodIfPaidNow, type ContinuedPeriod } from '../payments'

/**
 * What the client gets by paying the open invoice of a subscription now:
 * - start: the plan begins, because this is its first payment. Its period begins now or, if the trainer has not started
 *   the service yet, with the service.
 * - continuation: the plan goes on, because the client pays a refused renewal in time.
 * - return: the plan has ended, but days of its unpaid period are left. It becomes the client's plan again.
 * - vouchers: the plan has ended, and no days are left. The client only gets the vouchers of the unpaid period.
 *
 * An archived client also gets access again. An archiving that the team has planned is canceled by the first payment,
 * and by other payments if it would cut the period that the client pays.
 */
type PaymentResult =
  | { brings: 'start' | 'vouchers'; period?: undefined }
  | { brings: 'continuation' | 'return'; period: ContinuedPeriod }

/** Returns what the payment of the open invoice would bring now. Pages show this before the client pays. */
export function resultOfPayment(client: Client, subscription: CardSubscription): PaymentResult {
  const { subscriptionData } = client
  const isCurrent = subscriptionData.stripeSubscription === subscription._id
  if (isCurrent && subscriptionData.status === 'incomplete') return { brings: 'start' }
  const period = periodIfPaidNow(client, subscription)
  if (!period) return { brings: 'vouchers' }
  return { brings: isCurrent && !hasEnded(subscriptionData) ? 'continuation' : 'return', period }
}
