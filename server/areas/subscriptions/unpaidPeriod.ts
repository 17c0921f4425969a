import { hasEnded } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import type { CardSubscription } from '../../store/serverTables'
import { now } from '../../time/clock'
import { localDifference, laterOnClock } from '../../time/timeZones'
import { laterByMonths } from '../payments'

const DAY = 24 * 3_600_000

/**
 * Returns the client's plan data for this subscription. If the client has chosen another plan since, the data of the
 * earlier plan is stored in `former`.
 */
const planDataOfSubscription = (
  { subscriptionData }: Client,
  { _id, former }: CardSubscription,
): Partial<Client['subscriptionData']> =>
  subscriptionData.stripeSubscription === _id ? subscriptionData : (former ?? { status: 'canceled' })

/**
 * Returns for how many days a plan that has ended would continue if its last invoice was paid now. These are the days
 * from the end of the plan to the end of the unpaid period. Returns undefined if the plan has not ended.
 */
export function daysLeft(client: Client, subscription: CardSubscription) {
  const { status, ended_at } = planDataOfSubscription(client, subscription)
  if (status !== 'canceled') return undefined
  if (!ended_at) return 0
  // `ended_at` is the last millisecond of a day, so the first day that is left begins one millisecond later.
  const left = localDifference(ended_at, subscription.paidUntil, subscription.zone ?? 'UTC') - 1
  return Math.max(0, Math.ceil(left / DAY))
}

/** Until when a plan continues after a payment, and whether it is renewed after that. */
export interface ContinuedPeriod {
  until: Date
  isRenewed: boolean
}

/** Returns undefined if nothing of the unpaid period is left. */
function periodIfPaidNow(client: Client, subscription: CardSubscription): ContinuedPeriod | undefined {
  const { paidUntil, months, paidMonths = months, zone = 'UTC' } = subscription
  const { ended_at, canceled_at, cancel_at_period_end } = planDataOfSubscription(client, subscription)
  const days = daysLeft(client, subscription)
  if (days === undefined) {
    // If the unpaid period is already over, a new period begins now.
    const until = paidUntil > now() ? paidUntil : laterByMonths(now(), paidMonths, zone)
    return { until, isRenewed: !cancel_at_period_end }
  }
  const isRenewed = !canceled_at || canceled_at >= ended_at!
  return days ? { until: laterOnClock(now(), days * DAY, zone), isRenewed } : undefined
}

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
