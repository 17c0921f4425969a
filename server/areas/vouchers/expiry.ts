/**
 * Computes when vouchers expire. With a voucher (`SessionVoucher`), a client has paid for several sessions in advance.
 * A voucher expires on a fixed day, some days after it was given, or when it is renewed.
 */
import type { Client } from '@/both/contract/clients'
import type { Addon, Plan } from '@/both/contract/products'
import type { SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { hasEndedVoucher } from '@/both/products'
import { isPlanOf, planForClient, subscribeRoute } from '@/both/subscribeRules'
import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { atLocal, dayIn, laterOnClock, zoneOf } from '../../time/timeZones'

const DAY = 24 * 3_600_000

/**
 * Returns the running subscription of a client. Clients with a running subscription can only change their plan, and get
 * the vouchers of the new plan with the next payment.
 */
const runningSubscription = ({ subscriptionData }: Client) =>
  subscribeRoute(subscriptionData, now()) === 'changeSubscribe'
    ? db.CardSubscriptions.findOne(subscriptionData.stripeSubscription ?? '')
    : undefined

/**
 * Whether a product includes a voucher that would have expired before the buyer gets it. Days are in the time zone of
 * the client or, for a new client, of the seller.
 */
export function sellsEndedVoucher(product: Plan | Addon, client?: Client) {
  const seller = 'owner' in product ? product.owner : product.professionalId
  if (!client) return hasEndedVoucher(product, dayIn(zoneOf(db.Professionals.findOne(seller)?.userId)))
  const zone = zoneOfClient(client)
  if (!('owner' in product)) return hasEndedVoucher(product, dayIn(zone))
  const subscription = runningSubscription(client)
  // A client who changes back to this plan already has its vouchers.
  if (subscription && (subscription.packsOf === product._id || isPlanOf(client.subscriptionData, product)))
    return false
  const from = subscription && subscription.paidUntil > now() ? subscription.paidUntil : now()
  return hasEndedVoucher(planForClient(product, client.subscriptionData), dayIn(zone, from))
}

export function refuseEndedVoucher(product: Plan | Addon, client?: Client) {
  if (sellsEndedVoucher(product, client)) refuse('packEnded')
}

/** Returns the time zone in which the client's vouchers expire. */
export const zoneOfClient = ({ userId, subscriptionData }: Client) =>
  zoneOf(userId, db.Professionals.findOne(subscriptionData.professionalId)?.userId)

type End = Pick<SessionVoucher, 'expirationDate' | 'endDay' | 'endsAt'>
const endOn = (endDay: string, zone: string, expirationDate: Date | string = endDay): End => ({
  expirationDate,
  endDay,
  endsAt: atLocal(endDay, 0, zone),
})

/** Returns the end of a voucher that is not renewed: a fixed day, or some days after it was given. */
export function endOf(content: Partial<VoucherContent>, zone: string, createdAt = now()): End {
  const { expirationDate, expirationDays } = content
  if (!expirationDays) return expirationDate ? endOn(expirationDate, zone) : {}
  const end = laterOnClock(createdAt, Number(expirationDays) * DAY, zone)
  return endOn(dayIn(zone, end), zone, end)
}

/** Returns the end of a voucher that is renewed: the end of the day before its renewal. */
export const endBefore = (renewalDay: string, zone: string): End =>
  endOn(renewalDay, zone, new Date(atLocal(renewalDay, 0, zone).getTime() - 1))
