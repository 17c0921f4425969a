/**
 * Gives clients the vouchers (`SessionVoucher`) that are part of their plan. The first voucher comes with the first
 * payment. Each later voucher comes on its renewal day or, if the plan is not paid for that day yet, with the next
 * payment.
 */
import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import type { RenewalRule, SessionVoucher } from '@/both/contract/vouchers'
import { daysAfter, daysBetween, monthsAfter, monthsApart } from '@/both/days'
import { contentOf, sharedFieldsOf } from '@/both/sessionVouchers'
import { planForClient } from '@/both/subscribeRules'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { atLocal, dayIn, laterOnClock } from '../../time/timeZones'
import { endBefore, endOf, zoneOfClient } from './expiry'
import { addRenewed, addVoucher, endRenewal, moveRenewal, pauseRenewal, storeRenewal } from './renewals'
import { changeVoucher } from './usedSessions'
import type { SharedVoucherFields, VoucherRenewal } from '../../store/serverTables'

const NEVER = '9999-12-31'
const ofPlan = (clientId: string) => ({ clientId, 'pack.generatedBy': 'SUBPLAN' })
const storedVouchers = ({ subscriptionData }: Client) => subscriptionData.sessionVouchers ?? []

/**
 * Returns the current payment period of the client's plan as days in the time zone of the plan, and the invoice for this
 * period. If the bank has refused the charge, the period is unpaid.
 */
function paidDays({ subscriptionData }: Client) {
  const subscription = db.CardSubscriptions.findOne(subscriptionData.stripeSubscription ?? '')
  const zone = subscription?.zone ?? 'UTC'
  const untilDay = subscription ? dayIn(zone, subscription.paidUntil) : ''
  const sinceDay = subscription?.paidSince ? dayIn(zone, subscription.paidSince) : ''
  const { paidUntil, since = paidUntil, months = 1, invoice, isPaidBack } = subscription ?? {}
  return { zone, sinceDay, untilDay, paidUntil, since, months, invoice, isPaidBack }
}
const isPaid = ({ subscriptionData: { status, planActive } }: Client) =>
  status === 'active' && planActive !== false

/**
 * Returns the time at which the client gets a voucher that is due on `day`: the time of the payment, if a payment for
 * the plan is due on that day, otherwise midnight.
 */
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

/** Returns the end of a voucher that is renewed on `nextDay`: the end of that day, in the client's time zone. */
export function planVoucherEnd(client: Client, nextDay: string) {
  const own = zoneOfClient(client)
  return endBefore(daysAfter(dayIn(own, comesWithPlan(client, nextDay)), 1), own)
}

/** Returns the renewal days of a voucher, starting with `from` and ending with the first day after `today`. */
function renewalDays(renew: RenewalRule, from: string, today: string) {
  const days = [from]
  for (let day = from; day <= today; days.push(day)) day = getNextVoucherRenewDate(renew, day).nextDate
  return days
}

/** The first day of a paid period, and the day of the next payment. */
interface Paid {
  sinceDay: string
  untilDay: string
}
const dateOf = (day: string) => new Date(day).getUTCDate()

/**
 * Returns the day of the month on which payments are due. For a period from 30 April to 31 May it is the 31st, because
 * April has only 30 days.
 */
const dateOfPayments = ({ sinceDay, untilDay }: Paid) => Math.max(dateOf(sinceDay), dateOf(untilDay))
const dayOfPayment = (months: number, paid: Paid) => monthsAfter(paid.sinceDay, months, dateOfPayments(paid))
/** Whether `day` is a whole number of months after the beginning of the paid period, so that a payment may be due. */
const isOfPayment = (day: string, paid: Paid) => dayOfPayment(monthsApart(paid.sinceDay, day), paid) === day

/**
 * Returns the rule for renewals that begin on `day`. If a payment can be due on `day`, the later renewals are on the
 * days of payments, too: a renewal on 30 April can be followed by a renewal on 31 May.
 */
const renewedFrom = (rule: RenewalRule, day: string, paid?: Paid): RenewalRule => {
  const date = paid && isOfPayment(day, paid) ? dateOfPayments(paid) : dateOf(day)
  return { ...rule, renewOn: String(rule.renewPeriod === 'weeks' ? new Date(day).getUTCDay() : date) }
}

/** Returns how a voucher that comes with the next payment will be renewed. */
export function renewalOfNext(client: Client, { id: _id, comesAt, renew: rule, ...voucher }: SessionVoucher) {
  const nextDay = dayIn(paidDays(client).zone, comesAt)
  const renew = renewedFrom(rule!, nextDay)
  const until = rule!.renewForNumber ? getNextVoucherRenewDate(renew, nextDay).until : NEVER
  return { _id, pack: voucher, renew, nextDay, until }
}

/** Returns the fields that a voucher of a plan has in common with its renewals. */
const packOf = (voucher: SessionVoucher) => {
  const { categorySession, generatedBy, sessionVoucherId } = voucher
  const shared = sharedFieldsOf(contentOf(voucher))
  return { ...shared, categorySession, generatedBy, sessionVoucherId } as SharedVoucherFields
}

/**
 * Starts the validity of a voucher at `since`: stores its renewal, if any, and returns its changed fields. The voucher
 * is renewed on the days of the payments, unless the trainer has chosen another day (`renewOn`).
 */
function startValidity(
  client: Client,
  voucher: SessionVoucher,
  since: Date,
  at: Date,
): Partial<SessionVoucher> {
  const { renew: rule } = voucher
  if (!rule) return endOf(contentOf(voucher), zoneOfClient(client), since)
  // In older data, waiting vouchers that a trainer has edited already have a renewal.
  if (voucher.renewalId) endRenewal(voucher.renewalId)
  const { zone, untilDay } = paidDays(client)
  const day = dayIn(zone, since)
  const renew = rule.renewOn ? rule : renewedFrom(rule, day, { sinceDay: day, untilDay })
  const { nextDate: nextDay, until } = getNextVoucherRenewDate(renew, day)
  const end = planVoucherEnd(client, renewalDays(renew, nextDay, dayIn(zone, at)).at(-1)!)
  const last = rule.renewForNumber ? until : NEVER
  if (nextDay >= last) return { ...end, renew: undefined }
  const dates = { renew, since: voucher.createdAt ?? since, nextDay, until: last }
  const { _id: renewalId } = storeRenewal(client, packOf(voucher), dates)
  return { ...end, renew, renewalId }
}

/**
 * Vouchers in old data have a renewal rule, but no stored renewal. Creates the renewal, so that the next voucher comes
 * when this voucher ends.
 */
export function createMissingRenewal(client: Client, voucher: SessionVoucher) {
  const { renew, generatedBy, createdAt: since = now() } = voucher
  const { zone, untilDay } = paidDays(client)
  const own = zoneOfClient(client)
  const nextDay = voucher.endDay!
  const isOfPlan = generatedBy === 'SUBPLAN'
  const last = getNextVoucherRenewDate(renew!, dayIn(own, since)).until
  const until = isOfPlan && !renew!.renewForNumber ? NEVER : last
  if (nextDay >= until) return
  const renewal = storeRenewal(client, packOf(voucher), { renew: renew!, since, nextDay, until })
  changeVoucher(client._id, voucher.id, draft => void (draft.renewalId = renewal._id))
  moveRenewal(renewal, nextDay, !isOfPlan ? own : nextDay < untilDay ? zone : undefined)
}

/**
 * Whether the client has already paid the more expensive first month of a plan. Vouchers that are only for the first
 * month are not given again.
 */
export const hadFirstMonth = ({ subscriptionData }: Client, { _id, firstMonthExtra }: Plan) =>
  !!firstMonthExtra && !!subscriptionData.paidPlans?.includes(_id)

/**
 * Returns the vouchers that a client gets with a payment for a plan. Leaves out the vouchers for the first month if the
 * client has had them before.
 */
export function voucherOffersFor(client: Client, plan: Plan) {
  return planForClient(plan, client.subscriptionData).automations.flatMap(automation => {
    if (automation.type !== 'sessionsBonus') return []
    const { renew, ...content } = contentOf(automation)
    return { ...content, ...(renew && { renew: { ...renew, renewOn: undefined } }) }
  })
}

/** Returns the fields of a voucher that say with which payment for a plan the client has got it. */
const originOf = (planId: string, invoice?: string) =>
  ({
    generatedBy: 'SUBPLAN',
    sessionVoucherId: planId,
    invoice,
    dueAt: db.CardInvoices.findOne(invoice ?? '')?.createdAt,
  }) as const

/**
 * Gives a client the vouchers that come with the first payment for a plan, and ends the renewals of a former plan. The
 * validity of the vouchers starts when `startPlanVouchers` is called.
 */
export function givePlanVouchers(clientId: string, plan: Plan) {
  endPlanRenewals(clientId)
  const client = db.Clients.findOne(clientId)!
  const origin = originOf(plan._id, paidDays(client).invoice)
  for (const offer of voucherOffersFor(client, plan))
    addVoucher(clientId, { ...offer, ...origin, waits: true })
}

/**
 * Gives the vouchers for the last period of a plan, if this period was only paid after the end of the plan. The
 * vouchers are valid as long as usual, from today on.
 */
export function giveLateVouchers(
  clientId: string,
  plan: Plan,
  { months, isFirst, invoice }: { months: number; isFirst: boolean; invoice: string },
) {
  const client = db.Clients.findOne(clientId)!
  const isReturn = hadFirstMonth(client, plan)
  const zone = zoneOfClient(client)
  const today = dayIn(zone)
  const last = storedVouchers(client).find(({ sessionVoucherId }) => sessionVoucherId === plan._id)
  const origin = { ...originOf(plan._id, invoice), renewsSince: isFirst ? undefined : last?.createdAt }
  for (const automation of plan.automations) {
    if (automation.type !== 'sessionsBonus') continue
    const { renew, ...content } = contentOf(automation)
    if (!renew && isFirst && !isReturn)
      addVoucher(clientId, { ...content, ...origin, ...endOf(content, zone) })
    let day = today
    while (renew && day < monthsAfter(today, months)) {
      day = getNextVoucherRenewDate(renewedFrom(renew, today), day).nextDate
      addVoucher(clientId, { ...content, ...origin, ...planVoucherEnd(client, day) })
    }
  }
}

/** Starts the validity of the vouchers that `givePlanVouchers` has given. */
export function startPlanVouchers(clientId: string, since: Date, at: Date) {
  const client = db.Clients.findOne(clientId)!
  for (const voucher of storedVouchers(client).filter(({ waits }) => waits)) {
    const terms = startValidity(client, voucher, since, at)
    changeVoucher(clientId, voucher.id, draft => void Object.assign(draft, terms, { waits: undefined }))
  }
  delayPlanVouchers(client)
}

/** Gives the client the vouchers that are due and paid, and schedules the next renewals within the paid period. */
export function renewPlanVouchers(clientId: string, at: Date) {
  const client = db.Clients.findOne(clientId)
  if (!client || !isPaid(client)) return
  const { zone, untilDay } = paidDays(client)
  const today = dayIn(zone, at)
  for (const renewal of db.VoucherRenewals.find(ofPlan(clientId))) {
    const nextDay = renewal.nextDay <= today ? renewVoucher(client, renewal, at) : renewal.nextDay
    if (nextDay) moveRenewal(renewal, nextDay, nextDay < untilDay ? zone : undefined)
  }
}

/**
 * Renews a voucher, and returns the day of the next renewal. A client who pays late gets all vouchers that were due
 * since the beginning of the paid period. All of them are valid until the next renewal.
 */
function renewVoucher(client: Client, renewal: VoucherRenewal, at: Date) {
  const { _id: renewalId, renew, pack, nextDay, until } = renewal
  const { zone, invoice, sinceDay } = paidDays(client)
  const days = renewalDays(renew, nextDay, dayIn(zone, at))
  const next = days.pop()!
  const isLast = next >= until
  const end = planVoucherEnd(client, next)
  const voucher = { ...pack, invoice, ...end, ...(!isLast && { renew }) }
  for (const day of days) if (sinceDay <= day && day < until) addRenewed(renewal, at, voucher)
  if (isLast) endRenewal(renewalId)
  return isLast ? undefined : next
}

/** If the paid period of the plan was refunded, delays the next vouchers until the next payment. */
export function delayPlanVouchers(client: Client) {
  const { untilDay, isPaidBack } = paidDays(client)
  if (!isPaidBack) return
  for (const renewal of db.VoucherRenewals.find(ofPlan(client._id)))
    if (renewal.nextDay < untilDay) moveRenewal(renewal, untilDay, undefined)
}

/** Moves the renewals of vouchers after a late payment, which has moved the paid period from `former` to `present`. */
export function movePlanRenewals(clientId: string, former: Paid, present: Paid) {
  for (const { _id, renew, nextDay, until } of db.VoucherRenewals.find(ofPlan(clientId))) {
    const moved = (day: string) =>
      renew.renewPeriod === 'months' && isOfPayment(day, former)
        ? dayOfPayment(monthsApart(former.sinceDay, day), present)
        : daysAfter(present.sinceDay, daysBetween(former.sinceDay, day))
    db.VoucherRenewals.change(_id, draft => {
      draft.nextDay = moved(nextDay)
      draft.renew = renewedFrom(renew, draft.nextDay, present)
      if (until !== NEVER) draft.until = moved(until)
    })
  }
}

/**
 * Ends the renewals of the vouchers that come with the client's plan. Existing vouchers end with the paid period at the
 * latest.
 */
export const endPlanRenewals = (clientId: string) => stopPlanRenewals(clientId, endRenewal)
/** Pauses the renewals of the vouchers that come with the client's plan. They can continue with the plan. */
export const pausePlanRenewals = (clientId: string) => stopPlanRenewals(clientId, pauseRenewal)

function stopPlanRenewals(clientId: string, stop: (renewalId: string) => void) {
  const client = db.Clients.findOne(clientId)
  if (!client) return
  const renewals = db.VoucherRenewals.find(ofPlan(clientId)).map(({ _id }) => _id)
  const { untilDay } = paidDays(client)
  const end = untilDay ? planVoucherEnd(client, untilDay) : undefined
  for (const { id, waits, renewalId, endsAt } of storedVouchers(client)) {
    if (waits)
      changeVoucher(clientId, id, draft => void Object.assign(draft, { waits: undefined, renew: undefined }))
    else if (end && endsAt && end.endsAt! < endsAt && renewals.includes(renewalId ?? ''))
      changeVoucher(clientId, id, draft => void Object.assign(draft, end))
  }
  renewals.forEach(stop)
}
