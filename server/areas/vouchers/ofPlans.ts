import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import type { RenewalRule, SessionVoucher } from '@/both/contract/vouchers'
import { daysAfter, monthsAfter, monthsApart } from '@/both/days'
import { randomId } from '@/both/ids'
import { contentOf, worthOf } from '@/both/sessionVouchers'
import { planForClient } from '@/both/takingPlan'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { atLocal, dayIn, laterOnClock } from '../../time/timeZones'
import { endBefore, endOf, zoneOfClient } from './ending'
import { addRenewed, addVoucher, endRenewal, moveRenewal, pauseRenewal } from './renewing'
import { changeVoucher } from './using'
import type { VoucherRenewal } from '../../store/serverTables'

// The packs of a plan come with what is paid for it: the first with the first payment, each other one on its day, but
// only once that day is paid.

const FOR_GOOD = '9999-12-31'
const ofPlan = (clientId: string) => ({ clientId, 'pack.generatedBy': 'SUBPLAN' })
const storedPacks = ({ subscriptionData }: Client) => subscriptionData.sessionVouchers ?? []

/** Between which days the plan is paid, by the days of whoever gives it, and with which invoice. */
function paidDays({ subscriptionData }: Client) {
  const held = db.CardSubscriptions.findOne(subscriptionData.stripeSubscription ?? '')
  const zone = held?.zone ?? 'UTC'
  const untilDay = held ? dayIn(zone, held.paidUntil) : ''
  const sinceDay = held?.paidSince ? dayIn(zone, held.paidSince) : ''
  const { paidUntil, since = paidUntil, months = 1, invoice, isPaidBack } = held ?? {}
  return { zone, sinceDay, untilDay, paidUntil, since, months, invoice, isPaidBack }
}
const isPaid = ({ subscriptionData: { status, planActive } }: Client) =>
  status === 'active' && planActive !== false

/** When the pack of a day comes: at midnight, or with a payment at its hour. */
export function comesWithPlan(client: Client, day: string) {
  const { zone, untilDay, paidUntil, since, months } = paidDays(client)
  const isPaidThen = () => {
    const first = dayIn(zone, since)
    const apart = monthsApart(first, day)
    return apart % months === 0 && monthsAfter(first, apart) === day
  }
  return paidUntil && (day === untilDay || (day > untilDay && isPaidThen()))
    ? laterOnClock(paidUntil, Date.parse(day) - Date.parse(untilDay), zone)
    : atLocal(day, 0, zone)
}

/** Until the day is over, where the client is, on which the next one comes. */
export function lastingUntil(client: Client, nextDay: string) {
  const own = zoneOfClient(client)
  return endBefore(daysAfter(dayIn(own, comesWithPlan(client, nextDay)), 1), own)
}

/** On which days one comes, from a given one to the first that is still ahead. */
function daysToNext(renew: RenewalRule, from: string, today: string) {
  const days = [from]
  for (let day = from; day <= today; days.push(day)) day = getNextVoucherRenewDate(renew, day).nextDate
  return days
}

/** What is paid, from one day to another. */
interface Paid {
  sinceDay: string
  untilDay: string
}
const dateOf = (day: string) => new Date(day).getUTCDate()

/** From the 30th of April to the 31st of May, payments are due on the 31st: shorter months have cut that off. */
const dateOfPayments = ({ sinceDay, untilDay }: Paid) => Math.max(dateOf(sinceDay), dateOf(untilDay))
const dayOfPayment = (months: number, paid: Paid) => monthsAfter(paid.sinceDay, months, dateOfPayments(paid))
/** Whether it is so many whole months from the beginning of what is paid. */
const isOfPayment = (day: string, paid: Paid) => dayOfPayment(monthsApart(paid.sinceDay, day), paid) === day

/** The rule of a pack that is renewed from a day on, with the payments if it is one of theirs. */
const renewedFrom = (rule: RenewalRule, day: string, paid?: Paid): RenewalRule => {
  const date = paid && isOfPayment(day, paid) ? dateOfPayments(paid) : dateOf(day)
  return { ...rule, renewOn: String(rule.renewPeriod === 'weeks' ? new Date(day).getUTCDay() : date) }
}

/** By what a pack comes that the next payment brings, and all that follow on it. */
export function renewalOfNext(client: Client, { id: _id, comesAt, renew: rule, ...pack }: SessionVoucher) {
  const nextDay = dayIn(paidDays(client).zone, comesAt)
  const renew = renewedFrom(rule!, nextDay)
  const until = rule!.renewForNumber ? getNextVoucherRenewDate(renew, nextDay).until : FOR_GOOD
  return { _id, pack, renew, nextDay, until }
}

/** What follows from the beginning of the paid period: it is renewed on the days of the payments. */
function termsFrom(client: Client, voucher: SessionVoucher, since: Date, at: Date): Partial<SessionVoucher> {
  const { categorySession, renew: rule, generatedBy, sessionVoucherId } = voucher
  if (!rule) return endOf(contentOf(voucher), zoneOfClient(client), since)
  const { zone, untilDay } = paidDays(client)
  const day = dayIn(zone, since)
  const renew = renewedFrom(rule, day, { sinceDay: day, untilDay })
  const { nextDate: nextDay, until } = getNextVoucherRenewDate(renew, day)
  const end = lastingUntil(client, daysToNext(renew, nextDay, dayIn(zone, at)).at(-1)!)
  const last = rule.renewForNumber ? until : FOR_GOOD
  if (nextDay >= last) return { ...end, renew: undefined }
  const renewalId = db.VoucherRenewals.insert({
    ...{ _id: randomId(), clientId: client._id, team: client.subscriptionData.professionalId },
    pack: { ...worthOf(contentOf(voucher)), categorySession, generatedBy, sessionVoucherId },
    ...{ renew, since: voucher.createdAt ?? since, nextDay, until: last },
  } as VoucherRenewal)
  return { ...end, renew, renewalId }
}

/** Takes up the renewals of a pack that tells of them alone: the next one comes when it ends. */
export function takeUpRenewal(client: Client, voucher: SessionVoucher) {
  const { renew, categorySession, generatedBy, sessionVoucherId, createdAt: since = now() } = voucher
  const { zone, untilDay } = paidDays(client)
  const own = zoneOfClient(client)
  const nextDay = voucher.endDay!
  const isOfPlan = generatedBy === 'SUBPLAN'
  const last = getNextVoucherRenewDate(renew!, dayIn(own, since)).until
  const until = isOfPlan && !renew!.renewForNumber ? FOR_GOOD : last
  if (nextDay >= until) return
  const renewal = {
    ...{ _id: randomId(), clientId: client._id, team: client.subscriptionData.professionalId },
    pack: { ...worthOf(contentOf(voucher)), categorySession, generatedBy, sessionVoucherId },
    ...{ renew: renew!, since, nextDay, until },
  } as VoucherRenewal
  db.VoucherRenewals.insert(renewal)
  changeVoucher(client._id, voucher.id, draft => void (draft.renewalId = renewal._id))
  moveRenewal(renewal, nextDay, !isOfPlan ? own : nextDay < untilDay ? zone : undefined)
}

/** Whether a plan's dearer first month was paid before: what came with it does not come again at the ordinary price. */
export const hadFirstMonth = ({ subscriptionData }: Client, { _id, firstMonthExtra }: Plan) =>
  !!firstMonthExtra && !!subscriptionData.paidPlans?.includes(_id)

/** What a payment for a plan brings, for those who have not had it yet. */
export function packsIn(client: Client, plan: Plan) {
  return planForClient(plan, client.subscriptionData).automations.flatMap(pack => {
    if (pack.type !== 'sessionsBonus') return []
    const { renew, ...content } = contentOf(pack)
    return { ...content, ...(renew && { renew: { ...renew, renewOn: undefined } }) }
  })
}

/** The first payment for a plan: its packs take the place of those that a former plan has renewed. */
export function givePlanPacks(clientId: string, plan: Plan) {
  endPlanRenewals(clientId)
  const client = db.Clients.findOne(clientId)!
  const origin = {
    generatedBy: 'SUBPLAN',
    sessionVoucherId: plan._id,
    invoice: paidDays(client).invoice,
  } as const
  for (const pack of packsIn(client, plan)) addVoucher(clientId, { ...pack, ...origin, waits: true })
}

/** The plan is over, and its last period is paid after all: its sessions come now, and hold as long as they would have. */
export function giveLatePacks(
  clientId: string,
  plan: Plan,
  { months, isFirst, invoice }: { months: number; isFirst: boolean; invoice: string },
) {
  const { _id: sessionVoucherId, automations } = plan
  const client = db.Clients.findOne(clientId)!
  const isReturn = hadFirstMonth(client, plan)
  const zone = zoneOfClient(client)
  const today = dayIn(zone)
  const last = storedPacks(client).find(voucher => voucher.sessionVoucherId === sessionVoucherId)
  const renewsSince = isFirst ? undefined : last?.createdAt
  const origin = { generatedBy: 'SUBPLAN', sessionVoucherId, invoice, renewsSince } as const
  for (const pack of automations) {
    if (pack.type !== 'sessionsBonus') continue
    const { renew, ...content } = contentOf(pack)
    if (!renew && isFirst && !isReturn)
      addVoucher(clientId, { ...content, ...origin, ...endOf(content, zone) })
    let day = today
    while (renew && day < monthsAfter(today, months)) {
      day = getNextVoucherRenewDate(renewedFrom(renew, today), day).nextDate
      addVoucher(clientId, { ...content, ...origin, ...lastingUntil(client, day) })
    }
  }
}

/** The days of packs that were paid before count from here. */
export function countPlanPacks(clientId: string, since: Date, at: Date) {
  const client = db.Clients.findOne(clientId)!
  for (const voucher of storedPacks(client).filter(({ waits }) => waits)) {
    const terms = termsFrom(client, voucher, since, at)
    changeVoucher(clientId, voucher.id, draft => void Object.assign(draft, terms, { waits: undefined }))
  }
  holdPlanPacks(client)
}

/** Gives what has come due at a moment and is paid, and sees to what is still to come of the paid period. */
export function renewPlanPacks(clientId: string, at: Date) {
  const client = db.Clients.findOne(clientId)
  if (!client || !isPaid(client)) return
  const { zone, untilDay } = paidDays(client)
  const today = dayIn(zone, at)
  for (const renewal of db.VoucherRenewals.find(ofPlan(clientId))) {
    const nextDay = renewal.nextDay <= today ? renewPack(client, renewal, at) : renewal.nextDay
    if (nextDay) moveRenewal(renewal, nextDay, nextDay < untilDay ? zone : undefined)
  }
}

/** Whoever pays late gets all that have come due since the period began, as long as the newest of them lasts. */
function renewPack(client: Client, renewal: VoucherRenewal, at: Date) {
  const { _id: renewalId, renew, pack, nextDay, until } = renewal
  const { zone, invoice, sinceDay } = paidDays(client)
  const days = daysToNext(renew, nextDay, dayIn(zone, at))
  const next = days.pop()!
  const isLast = next >= until
  const end = lastingUntil(client, next)
  const voucher = { ...pack, invoice, ...end, ...(!isLast && { renew }) }
  for (const day of days) if (sinceDay <= day && day < until) addRenewed(renewal, at, voucher)
  if (isLast) endRenewal(renewalId)
  return isLast ? undefined : next
}

/** What a period that was paid back would still have brought comes only with the next payment. */
export function holdPlanPacks(client: Client) {
  const { untilDay, isPaidBack } = paidDays(client)
  if (!isPaidBack) return
  for (const renewal of db.VoucherRenewals.find(ofPlan(client._id)))
    if (renewal.nextDay < untilDay) moveRenewal(renewal, untilDay, undefined)
}

const DAY = 24 * 3_600_000

/** What was to be paid for one period buys another one: what its packs would have brought there comes here. */
export function movePlanRenewals(clientId: string, former: Paid, present: Paid) {
  for (const { _id, renew, nextDay, until } of db.VoucherRenewals.find(ofPlan(clientId))) {
    const moved = (day: string) =>
      renew.renewPeriod === 'months' && isOfPayment(day, former)
        ? dayOfPayment(monthsApart(former.sinceDay, day), present)
        : daysAfter(present.sinceDay, (Date.parse(day) - Date.parse(former.sinceDay)) / DAY)
    db.VoucherRenewals.change(_id, draft => {
      draft.nextDay = moved(nextDay)
      draft.renew = renewedFrom(renew, draft.nextDay, present)
      if (until !== FOR_GOOD) draft.until = moved(until)
    })
  }
}

/** What a plan gives is renewed for those alone who have the plan, and ends with what was paid for it. */
export const endPlanRenewals = (clientId: string) => stopPlanRenewals(clientId, endRenewal)
/** The same, until the plan goes on, or another one takes its place. */
export const pausePlanRenewals = (clientId: string) => stopPlanRenewals(clientId, pauseRenewal)

function stopPlanRenewals(clientId: string, stop: (renewalId: string) => void) {
  const client = db.Clients.findOne(clientId)
  if (!client) return
  const renewals = db.VoucherRenewals.find(ofPlan(clientId)).map(({ _id }) => _id)
  const { untilDay } = paidDays(client)
  const end = untilDay ? lastingUntil(client, untilDay) : undefined
  for (const { id, waits, renewalId, endsAt } of storedPacks(client)) {
    if (waits)
      changeVoucher(clientId, id, draft => void Object.assign(draft, { waits: undefined, renew: undefined }))
    else if (end && endsAt && end.endsAt! < endsAt && renewals.includes(renewalId ?? ''))
      changeVoucher(clientId, id, draft => void Object.assign(draft, end))
  }
  renewals.forEach(stop)
}
