import type { Client } from '@/both/contract/clients'
import type { CardSubscription } from '../../store/serverTables'
import { now } from '../../time/clock'
import { apartOnClock, laterOnClock } from '../../time/timeZones'
import { laterByMonths } from '../payments'

const DAY = 24 * 3_600_000

/** How the client's document tells of a subscription, or told of it before another plan was chosen. */
const toldOf = (
  { subscriptionData }: Client,
  { _id, former }: CardSubscription,
): Partial<Client['subscriptionData']> =>
  subscriptionData.stripeSubscription === _id ? subscriptionData : (former ?? { status: 'canceled' })

/**
 * How many days are left of a plan that has ended because its last period was not paid in time; none of older ones, which ran
 * to their end.
 */
export function daysLeft(client: Client, held: CardSubscription) {
  const { status, ended_at } = toldOf(client, held)
  if (status !== 'canceled') return undefined
  if (!ended_at) return 0
  // It has ended with the last moment of a day.
  const left = apartOnClock(ended_at, held.paidUntil, held.zone ?? 'UTC') - 1
  return Math.max(0, Math.ceil(left / DAY))
}

/** Until when the plan goes on if its open invoice is paid now, and whether it is renewed then. */
export function periodToPay(client: Client, held: CardSubscription) {
  const { paidUntil, months, paidMonths = months, zone = 'UTC' } = held
  const { ended_at, canceled_at, cancel_at_period_end } = toldOf(client, held)
  const days = daysLeft(client, held)
  if (days === undefined) {
    // Nobody pays for a period that is over: it begins now.
    const until = paidUntil > now() ? paidUntil : laterByMonths(now(), paidMonths, zone)
    return { until, isRenewed: !cancel_at_period_end }
  }
  const isRenewed = !canceled_at || canceled_at >= ended_at!
  return days ? { until: laterOnClock(now(), days * DAY, zone), isRenewed } : undefined
}
