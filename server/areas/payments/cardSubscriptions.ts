/** The periods and discounts of the subscriptions that are stored in place of a card provider. */
import type { Client } from '@/both/contract/clients'
import type { Coupon } from '@/both/contract/products'
import { monthsAfter } from '@/both/days'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { dayIn, laterOnClock, localDifference } from '../../time/timeZones'
import type { CardDiscount, CardSubscription } from '../../store/serverTables'
import { accountOfTeam } from './seller'

const HOUR = 3_600_000
const DAY = 24 * HOUR

/** Adds months to a time. The time of day stays the same in `zone`. */
export const laterByMonths = (moment: Date, months: number, zone: string) => {
  const day = dayIn(zone, moment)
  return laterOnClock(moment, Date.parse(monthsAfter(day, months)) - Date.parse(day), zone)
}

/** Returns the end of the next period, which begins at `paidUntil`. */
export function endOfNextPeriod({
  since,
  months,
  paidUntil,
  zone = 'UTC',
}: Pick<CardSubscription, 'since' | 'months' | 'paidUntil' | 'zone'>) {
  for (let count = months; ; count += months) {
    const end = laterByMonths(since, count, zone)
    if (end > paidUntil) return end
  }
}

/** Returns the discount that a coupon gives to a subscription from `start` on. */
export const discountOf = (coupon: Coupon, start: Date, zone: string | undefined) => ({
  coupon,
  start,
  ...(coupon.duration === 'repeating' && {
    end: endOfNextPeriod({ since: start, months: coupon.duration_in_months!, paidUntil: start, zone }),
  }),
})

/**
 * Whether the discount applies to a payment at the given time. `end` can be an hour later than the first payment without
 * the discount, if the months were counted from a payment whose time the clocks had skipped in spring.
 */
export const isDiscountValidAt = ({ end }: Pick<CardDiscount, 'end'>, at: Date) => !end || +at < +end - HOUR

/**
 * Returns the discount after the day of the payments has changed, for example from March 31 to March 28. It then applies
 * to as many months as before. `payment` is the new time of the payment that is due at `paidUntil`.
 */
export function moveDiscount(
  discount: CardDiscount | undefined,
  { since, paidUntil, zone = 'UTC' }: Pick<CardSubscription, 'since' | 'paidUntil' | 'zone'>,
  payment = paidUntil,
): CardDiscount | undefined {
  if (!discount?.end) return discount
  let monthsLeft = 0
  for (let at = paidUntil; isDiscountValidAt(discount, at); monthsLeft++)
    at = endOfNextPeriod({ since, months: 1, paidUntil: at, zone })
  return { ...discount, end: laterByMonths(payment, monthsLeft, zone) }
}

/** Returns the client's subscription, or throws. */
export const cardSubscription = ({ subscriptionData }: Client) =>
  db.CardSubscriptions.findOne({
    _id: subscriptionData.stripeSubscription ?? '',
    account: accountOfTeam(subscriptionData.professionalId),
  }) ?? refuse('noSubscription')

/**
 * Returns the client's plan data for this subscription. If the client has chosen another plan since, the data of the
 * earlier plan is stored in `former`.
 */
const planDataOf = (
  { subscriptionData }: Client,
  { _id, former }: CardSubscription,
): Partial<Client['subscriptionData']> =>
  subscriptionData.stripeSubscription === _id ? subscriptionData : (former ?? { status: 'canceled' })

/**
 * Returns for how many days a plan that has ended would continue if its last invoice was paid now. These are the days
 * from the end of the plan to the end of the unpaid period. Returns undefined if the plan has not ended.
 */
export function daysLeft(client: Client, subscription: CardSubscription) {
  const { status, ended_at } = planDataOf(client, subscription)
  if (status !== 'canceled') return undefined
  if (!ended_at) return 0
  // `ended_at` is the last millisecond of a day, so the first day that is left begins one millisecond later.
  const left = localDifference(ended_at, subscription.paidUntil, subscription.zone ?? 'UTC') - 1
  return Math.max(0, Math.ceil(left / DAY))
}

/** Until when a plan continues after a payment, and whether it is renewed after that. */
export interface ContinuedPeriod {
  /** When a new period begins, because the unpaid period is already over. */
  since?: Date
  until: Date
  isRenewed: boolean
}

/**
 * Returns until when the plan would continue if its open invoice was paid now, or undefined if nothing of the unpaid
 * period is left.
 */
export function periodIfPaidNow(client: Client, subscription: CardSubscription): ContinuedPeriod | undefined {
  const { paidUntil, months, paidMonths = months, zone = 'UTC' } = subscription
  const { ended_at, canceled_at, cancel_at_period_end } = planDataOf(client, subscription)
  const days = daysLeft(client, subscription)
  if (days === undefined) {
    const since = now()
    const isRenewed = !cancel_at_period_end
    if (paidUntil > since) return { until: paidUntil, isRenewed }
    return { since, until: laterByMonths(since, paidMonths, zone), isRenewed }
  }
  const isRenewed = !canceled_at || canceled_at >= ended_at!
  return days ? { until: laterOnClock(now(), days * DAY, zone), isRenewed } : undefined
}
