import { isChargedBefore } from '@/both/clientSubscription'
import { chargesOf } from '@/both/planCharges'
import type { AutomationType } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import type { Coupon } from '@/both/contract/products'
import { monthsApart } from '@/both/days'
import { now } from '../../time/clock'
import { cancel, onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { daysLeft } from './unpaidPeriod'
import type { CardDiscount, CardSubscription } from '../../store/serverTables'
import { atLocal, dayIn } from '../../time/timeZones'
import { announceReturn, runAutomations } from '../clients'
import {
  endOfNext,
  laterByMonths,
  mailInvoice,
  mailRefusedRenewal,
  mailUnpaidEnd,
  openCardInvoice,
  takeCardPayment,
  voidOpenInvoices,
} from '../payments'
import {
  countPlanPacks,
  endPlanRenewals,
  givePlanPacks,
  hadFirstMonth,
  movePlanRenewals,
  pausePlanRenewals,
  renewPlanPacks,
  zoneOfClient,
} from '../vouchers'

// Status            what happens                                             next status
// none, or ended    a plan is taken that begins with a trial                 trialing
//                   the first payment of another is taken, or refused        active, or incomplete
// incomplete        it is paid after all                                     active
//                   a day passes, or the client cancels or changes the plan  incomplete_expired
// trialing, active  the period ends: the card pays, or is refused            active, or past_due
//                   it ends, and the plan was cancelled                      canceled
// active            the service has yet to begin                             active: until then, nothing falls due
// past_due          it is paid within seven days                             active
//                   it is not                                                canceled, and still owed
// canceled, owed    it is paid, and some days of the period were left        active for as many days
//                   none were left                                           canceled: only its packs come
// any               the team makes the client a guest                        activeGuest

type Subscription = Client['subscriptionData']

export const changeData = (clientId: string, changes: Partial<Subscription>) =>
  db.Clients.change(clientId, ({ subscriptionData }) => void Object.assign(subscriptionData, changes))

/** A coupon as it stands on a subscription from now on. */
export const discountOf = (coupon: Coupon, start: Date, zone: string | undefined) => ({
  coupon,
  start,
  ...(coupon.duration === 'repeating' && {
    end: endOfNext({ since: start, months: coupon.duration_in_months!, paidUntil: start, zone }),
  }),
})

/** Whether it makes a payment of that moment lower. */
export const holdsAt = ({ end }: Pick<CardDiscount, 'end'>, at: Date) => !end || at < end

const DAY = 24 * 3_600_000
const DAYS_TO_PAY = 7
/** A day that is named for paying counts to its end. */
const endOfDay = (zone = 'UTC', moment = now(), daysLater = 0) =>
  new Date(+atLocal(dayIn(zone, moment), 24 * (daysLater + 1), zone) - 1)

/** Whoever was asked by an earlier version was told the end of the period, or seven days when that was over. */
const lastMomentToPay = ({ payBy, askedAt, paidUntil, zone }: CardSubscription) => {
  const named = askedAt ? +askedAt + DAYS_TO_PAY * DAY : 0
  return payBy ?? endOfDay(zone, new Date(Math.max(+paidUntil, named)))
}

/** Takes what the next period costs. Tells whether it is paid. */
export function chargeNext(
  id: string,
  description: 'Subscription creation' | 'Subscription update',
  at: Date,
) {
  const subscription = db.CardSubscriptions.findOne(id)!
  const { account, customer, currency, card, discount, plan } = subscription
  const holds = discount && holdsAt(discount, at)
  const { cents } = chargesOf(subscription, holds ? discount.coupon : undefined)[0]!
  const paidUntil = endOfNext(subscription)
  const coupon = holds && !discount.isCounted ? discount.coupon.id : undefined
  const invoice = takeCardPayment({
    ...{ coupon, account, customer, subscription: id, plan, currency, amount: cents },
    ...{ outcome: card, description, at, product: db.SubscriptionPlans.findOne(plan) },
  })
  const isPaid = !cents || card === 'succeeded'
  const isRefusedRenewal = !isPaid && description === 'Subscription update'
  const until = isRefusedRenewal ? lastDayToPay(id) : undefined
  const payBy = until?.end
  mailInvoice(invoice, until)
  if (until) mailRefusedRenewal(invoice, until)
  db.CardSubscriptions.change(id, draft => {
    delete draft.next
    draft.invoice = invoice
    delete draft.isPaidBack
    draft.payBy = payBy
    delete draft.askedAt
    draft.paidSince = at
    draft.paidMonths = draft.months
    draft.paidAmount = draft.amount
    delete draft.broughtBesides
    if (!holds || discount.coupon.duration === 'once') delete draft.discount
    else draft.discount!.isCounted = true
  })
  payUntil(id, paidUntil, payBy)
  return isPaid
}

/** Whoever has to pay goes by the own clock, and so does what both sides read of it. */
function lastDayToPay(id: string) {
  const client = clientWith(id)!
  const zone = zoneOfClient(client)
  const end = endOfDay(zone, now(), DAYS_TO_PAY)
  changeData(client._id, { lastDayToPay: dayIn(zone, end) })
  return { end, zone }
}

/** What a payment for a plan buys: the first one all that the plan gives, each one its packs. */
export function bringPaid(clientId: string, id: string, planId: string, at = now()) {
  const { begun, packsOf, since, paidSince = since } = db.CardSubscriptions.findOne(id)!
  if (begun !== planId) beginPlan(clientId, id, planId)
  if (packsOf !== planId) {
    db.CardSubscriptions.change(id, draft => {
      draft.packsOf = planId
      if (draft.plan === planId) delete draft.next
    })
    givePlanPacks(clientId, db.SubscriptionPlans.findOne(planId)!)
  }
  noteOnce(clientId, 'paidPlans', planId)
  const { planActive } = db.Clients.findOne(clientId)!.subscriptionData
  if (planActive !== false) bringPacks(clientId, paidSince, at)
}

/** Those that wait for the beginning of what is paid, and those that have come due. */
export function bringPacks(clientId: string, since: Date, at = since) {
  countPlanPacks(clientId, since, at)
  renewPlanPacks(clientId, at)
}

/** A trial and a first payment of its own come once for each client and plan. */
export const noteOnce = (clientId: string, which: 'triedPlans' | 'paidPlans', planId: string) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData[which] = [...new Set([...(subscriptionData[which] ?? []), planId])]
  })

/** Whoever comes back to a plan has these already. */
const ONCE: readonly AutomationType[] = ['iniChat', 'autoForm', 'workoutProgram', 'groupNutrition']

/** All but its packs, which only a payment brings; nor does what is left out come. */
export function beginPlan(clientId: string, id: string, planId: string, leftOut: AutomationType[] = []) {
  const plan = db.SubscriptionPlans.findOne(planId)!
  const { begun = [], hadPlans = [begun].flat() } = db.CardSubscriptions.findOne(id)!
  const isBack = hadPlans.includes(planId) || hadFirstMonth(db.Clients.findOne(clientId)!, plan)
  db.CardSubscriptions.change(id, draft => {
    draft.begun = planId
    draft.hadPlans = [...new Set([...hadPlans, planId])]
  })
  const without = ['sessionsBonus', ...leftOut, ...(isBack ? ONCE : [])]
  runAutomations(
    clientId,
    plan.automations.filter(({ type }) => !without.includes(type)),
    { productId: planId },
  )
}

const KIND = 'renewSubscription'

/** The next payment falls due then; what the bank has refused of this period, before. */
export function payUntil(id: string, paidUntil: Date, due = paidUntil) {
  db.CardSubscriptions.change(id, draft => (draft.paidUntil = paidUntil))
  schedule({ kind: KIND, key: id, at: due, payload: id })
  const client = clientWith(id)
  if (client) changeData(client._id, { current_period_end: due })
}

/** What is paid counts from the beginning of the service: until then, nothing ends and nothing is charged. */
export function waitForService(clientId: string, id: string) {
  cancel(KIND, id)
  changeData(clientId, { current_period_end: undefined })
}

/** The period that is paid already begins only now. */
export function beginPeriod(id: string, since: Date) {
  const { discount } = db.CardSubscriptions.findOne(id)!
  db.CardSubscriptions.change(id, draft => (draft.since = draft.paidSince = since))
  const { months, paidMonths = months, zone } = db.CardSubscriptions.findOne(id)!
  const paidUntil = endOfNext({ since, months: paidMonths, paidUntil: since, zone })
  if (discount?.end) {
    const { coupon, isCounted } = discount
    // One that no payment has used yet is for the next.
    const start = isCounted ? since : paidUntil
    db.CardSubscriptions.change(
      id,
      draft => (draft.discount = { ...discountOf(coupon, start, zone), isCounted }),
    )
  }
  // The periods of a plan that was changed to begin with its first payment.
  if (paidMonths !== months) db.CardSubscriptions.change(id, draft => (draft.since = paidUntil))
  payUntil(id, paidUntil)
}

/** The period that was to be paid lies later, and with it all that is reckoned from it: packs, and the end of a coupon. */
export function movePeriod(clientId: string, id: string, paidSince: Date, paidUntil: Date) {
  const held = db.CardSubscriptions.findOne(id)!
  const { months, paidMonths = months, zone = 'UTC' } = held
  const former = held.paidSince ?? laterByMonths(held.paidUntil, -paidMonths, zone)
  const daysOf = (from: Date, to: Date) => ({ sinceDay: dayIn(zone, from), untilDay: dayIn(zone, to) })
  movePlanRenewals(clientId, daysOf(former, held.paidUntil), daysOf(paidSince, paidUntil))
  db.CardSubscriptions.change(id, draft => {
    const { end } = draft.discount ?? {}
    const monthsLeft = end && monthsApart(dayIn(zone, held.paidUntil), dayIn(zone, end))
    if (monthsLeft !== undefined) draft.discount!.end = laterByMonths(paidUntil, monthsLeft, zone)
    // Shorter months, and another plan from the next payment on, are reckoned from the end.
    const isWhole = +laterByMonths(paidSince, months, zone) === +paidUntil
    Object.assign(draft, { since: isWhole ? paidSince : paidUntil, paidSince })
  })
  payUntil(id, paidUntil)
}

const clientWith = (id: string) => db.Clients.findOne({ 'subscriptionData.stripeSubscription': id })

/**
 * Whoever pays can use the app again, and the trainer hears of it: nothing but money ends an archiving. One that is
 * planned for later stays planned.
 */
export function readmit(clientId: string) {
  const client = db.Clients.findOne(clientId)!
  if (!client.subscriptionData.archived) return
  changeData(clientId, { archived: undefined, archivedAt: undefined })
  announceReturn(client)
}

/** Nothing is charged any more. */
export function stopBilling(clientId: string, id: string | undefined) {
  if (id) cancel(KIND, id)
  cancel('initiateService', clientId)
}

/** Nothing was ever paid for this plan: whoever changes it begins anew. */
export const hasNeverPaid = ({ status }: Subscription) =>
  status === 'incomplete' || status === 'incomplete_expired'

/** Nothing runs any more. What was used and not paid is still owed. */
export function endSubscription(client: Client, status: 'canceled' | 'incomplete_expired', at: Date) {
  const { stripeSubscription, current_period_end = at, canceled_at = at } = client.subscriptionData
  db.CardSubscriptions.change(stripeSubscription!, draft => (draft.endsThen = true))
  stopBilling(client._id, stripeSubscription)
  if (hasNeverPaid(client.subscriptionData)) voidOpenInvoices({ subscription: stripeSubscription! })
  // What the plan would have brought comes only when its last period is paid after all.
  else if (openCardInvoice(stripeSubscription)) pausePlanRenewals(client._id)
  else endPlanRenewals(client._id)
  const ending =
    status === 'canceled'
      ? { cancel_at_period_end: true, current_period_end, canceled_at }
      : { cancel_at_period_end: false }
  changeData(client._id, { status, ended_at: at, ...ending })
}

function endUnpaid(client: Client, subscription: CardSubscription, invoice: string, at: Date) {
  const { _id, paidUntil } = subscription
  const end = lastMomentToPay(subscription)
  if (end > now()) return payUntil(_id, paidUntil, end)
  endOwing(client, invoice, at)
}

/** It can still be paid, and both sides read what that brings. */
function endOwing(client: Client, invoice: string, at: Date) {
  const { stripeSubscription, cancel_at_period_end: isCanceled } = client.subscriptionData
  endSubscription(client, 'canceled', at)
  const held = db.CardSubscriptions.findOne(stripeSubscription!)!
  mailUnpaidEnd(invoice, daysLeft(db.Clients.findOne(client._id)!, held) ?? 0, !isCanceled)
}

const LONGEST_STOP = 100 * DAY

onDue<string>(KIND, (id, at) => {
  const subscription = db.CardSubscriptions.findOne(id)
  const client = clientWith(id)
  if (!subscription || !client) return
  const { status, planActive } = client.subscriptionData
  if (status === 'incomplete') return endSubscription(client, 'incomplete_expired', at)
  if (planActive === false) return waitForService(client._id, id)
  const unpaid = openCardInvoice(id)
  if (subscription.endsThen)
    return unpaid ? endOwing(client, unpaid._id, at) : endSubscription(client, 'canceled', at)
  if (unpaid) return endUnpaid(client, subscription, unpaid._id, at)
  const { archivedAt } = client.subscriptionData
  if (archivedAt && archivedAt >= at && !isChargedBefore(archivedAt, at))
    return schedule({ kind: KIND, key: id, at: new Date(+archivedAt + 1), payload: id })
  // Nobody is charged for periods that were over long before a server runs again.
  const longAgo = new Date(+now() - LONGEST_STOP)
  if (endOfNext(subscription) < longAgo)
    return payUntil(id, endOfNext({ ...subscription, paidUntil: longAgo }))
  const isPaid = chargeNext(id, 'Subscription update', at)
  changeData(client._id, { status: isPaid ? 'active' : 'past_due' })
  if (!isPaid) return
  readmit(client._id)
  bringPaid(client._id, id, subscription.plan, at)
})
