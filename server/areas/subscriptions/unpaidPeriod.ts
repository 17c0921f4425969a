import type { Client } from '@/both/contract/clients'
import type { CardSubscription } from '../../store/serverTables'
import { now } from '../../time/clock'
import { localDifference, laterOnClock } from '../../time/timeZones'
import { laterByMonths } from '../payments'

const DAY = 24 * 3_600_000

/** Returns the plan data that the client has for this subscription, or had before choosing another plan. */
const toldOf = (
  { subscriptionData }: Client,
  { _id, former }: CardSubscription,
): Partial<Client['subscriptionData']> =>
  subscriptionData.stripeSubscription === _id ? subscriptionData : (former ?? { status: 'canceled' })

/**
 * Returns how many days of the period are left for a plan that ended because the period was not paid in time. Returns 0
 * for older subscriptions, which ran to the end of the period, and undefined if the plan has not ended.
 */
export function daysLeft(client: Client, held: CardSubscription) {
  const { status, ended_at } = toldOf(client, held)
  if (status !== 'canceled') return undefined
  if (!ended_at) return 0
  // A plan ends with the last millisecond of a day.
  const left = localDifference(ended_at, held.paidUntil, held.zone ?? 'UTC') - 1
  return Math.max(0, Math.ceil(left / DAY))
}

/**
 * Returns until when the plan continues if its open invoice is paid now, and whether it is renewed then. Returns
 * undefined if nothing is left of the period.
 */
export function periodToPay(client: Client, held: CardSubscription) {
  const { paidUntil, months, paidMonths = months, zone = 'UTC' } = held
  const { ended_at, canceled_at, cancel_at_period_end } = toldOf(client, held)
  const days = daysLeft(client, held)
  if (days === undefined) {
    // If the unpaid period is already over, a new one begins now.
    const until = paidUntil > now() ? paidUntil : laterByMonths(now(), paidMonths, zone)
    return { until, isRenewed: !cancel_at_period_end }
  }
  const isRenewed = !canceled_at || canceled_at >= ended_at!
  return days ? { until: laterOnClock(now(), days * DAY, zone), isRenewed } : undefined
}
