import type { Automation } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import type { SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { compileSelector } from '@/both/selector'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { atLocal, dayIn, laterOnClock, zoneOf } from '../../time/timeZones'

const DAY = 24 * 3_600_000

/** Among what a product sets off, a pack that is over already. */
const endedIn = (zone: string) => ({
  type: 'sessionsBonus',
  expirationDate: { $gt: '', $lte: dayIn(zone) },
})
export const endedPack = (client: Client) => endedIn(zoneOfClient(client))
/** For those who are nobody's client yet, by the days of whoever sells it. */
export const withoutEndedPack = (seller: string | undefined) => ({
  automations: { $not: { $elemMatch: endedIn(zoneOf(db.Professionals.findOne(seller ?? '')?.userId)) } },
})

/** Nobody pays for sessions that are over. */
export function refuseEndedPack(client: Client, automations: readonly Automation[] = []) {
  if (automations.some(compileSelector(endedPack(client))))
    refuse('packEnded', 'Las sesiones que incluye ya han caducado. Pregunta a tu entrenador.')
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
