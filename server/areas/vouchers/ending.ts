import type { Client } from '@/both/contract/clients'
import type { Addon, Plan } from '@/both/contract/products'
import type { SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { hasEndedPack } from '@/both/products'
import { isPlanOf, planForClient, takingPlan } from '@/both/takingPlan'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { atLocal, dayIn, laterOnClock, zoneOf } from '../../time/timeZones'

const DAY = 24 * 3_600_000

/** What a client pays for who takes another plan: that one brings its sessions with the next payment. */
const runningPlan = ({ subscriptionData }: Client) =>
  takingPlan(subscriptionData, now()) === 'changeSubscribe'
    ? db.CardSubscriptions.findOne(subscriptionData.stripeSubscription ?? '')
    : undefined

/** Nobody pays for sessions that are over when they come; of somebody new, the seller's days count. */
export function sellsEndedPack(product: Plan | Addon, client?: Client) {
  const seller = 'owner' in product ? product.owner : product.professionalId
  if (!client) return hasEndedPack(product, dayIn(zoneOf(db.Professionals.findOne(seller)?.userId)))
  const zone = zoneOfClient(client)
  if (!('owner' in product)) return hasEndedPack(product, dayIn(zone))
  const held = runningPlan(client)
  // Whoever goes back to the plan that is paid has its sessions already.
  if (held && (held.packsOf === product._id || isPlanOf(client.subscriptionData, product))) return false
  const from = held && held.paidUntil > now() ? held.paidUntil : now()
  return hasEndedPack(planForClient(product, client.subscriptionData), dayIn(zone, from))
}

export function refuseEndedPack(product: Plan | Addon, client?: Client) {
  if (sellsEndedPack(product, client))
    refuse(
      'packEnded',
      'Las sesiones de este producto caducan antes de poder usarse. El entrenador puede cambiar su fecha.',
    )
}

/** By whose clocks the client's packs end. */
export const zoneOfClient = ({ userId, subscriptionData }: Client) =>
  zoneOf(userId, db.Professionals.findOne(subscriptionData.professionalId)?.userId)

type End = Pick<SessionVoucher, 'expirationDate' | 'endDay' | 'endsAt'>
const endOn = (endDay: string, zone: string, expirationDate: Date | string = endDay): End => ({
  expirationDate,
  endDay,
  endsAt: atLocal(endDay, 0, zone),
})

/** Of a pack that does not renew: on the chosen day, or so many days after it was given. */
export function endOf(content: Partial<VoucherContent>, zone: string, createdAt = now()): End {
  const { expirationDate, expirationDays } = content
  if (!expirationDays) return expirationDate ? endOn(expirationDate, zone) : {}
  const end = laterOnClock(createdAt, Number(expirationDays) * DAY, zone)
  return endOn(dayIn(zone, end), zone, end)
}

/** A pack that renews lasts until the end of the day before. */
export const endBefore = (renewalDay: string, zone: string): End =>
  endOn(renewalDay, zone, new Date(atLocal(renewalDay, 0, zone).getTime() - 1))
