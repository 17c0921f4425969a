/**
 * Changes the state of a client's subscription to a plan. Two documents store this state: `subscriptionData` of the
 * client, which pages read, and `CardSubscriptions`, from which the server charges. Only this file changes the state,
 * so that both documents agree. `src/both/clientSubscription.ts` explains each status, and reads it.
 *
 * | What happens                                     | Function               | Next status                        |
 * | ------------------------------------------------ | ---------------------- | ---------------------------------- |
 * | The client buys a plan                           | `createSubscription`   | `trialing` or `incomplete`         |
 * | A period is charged                              | `startNextPeriod`      | `active`                           |
 * | The bank refuses the charge                      | `startNextPeriod`      | `incomplete` or `past_due`         |
 * | The first payment is made                        | `activateSubscription` | `active`                           |
 * | The trainer starts the service                   | `storeServiceStart`    | unchanged                          |
 * | A refused renewal is paid in time                | `settleRenewal`        | `active`                           |
 * | The plan is canceled, and ends with its period   | `stopRenewal`          | unchanged                          |
 * | The plan continues after all                     | `resumeRenewal`        | unchanged                          |
 * | The client changes to another plan               | `changeTerms`          | unchanged                          |
 * | The plan ends                                    | `endSubscription`      | `canceled` or `incomplete_expired` |
 * | A plan that has ended is paid, and days are left | `restoreSubscription`  | `active`                           |
 * | The client becomes a guest                       | `removeSubscription`   | `activeGuest`                      |
 */
import { hasNeverPaid, waitsForService } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { randomId } from '@/both/ids'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { atLocal, dayIn } from '../../time/timeZones'
import { cancel, schedule } from '../../work/dueWork'
import { endPlanRenewals, movePlanRenewals, pausePlanRenewals, zoneOfClient } from '../vouchers'
import { openCardInvoice, voidOpenInvoices } from './cardInvoices'
import {
  cardSubscription,
  discountOf,
  endOfNextPeriod,
  laterByMonths,
  moveDiscount,
  type ContinuedPeriod,
} from './cardSubscriptions'
import type { CardDiscount, CardSubscription } from '../../store/serverTables'

type ClientData = Client['subscriptionData']

/** The kind of the due work that charges the next period or ends the subscription. */
export const RENEWAL = 'renewSubscription'
const DAY = 24 * 3_600_000
const DAYS_TO_PAY = 7

const NOT_ENDING = {
  cancel_at_period_end: false,
  canceled_at: undefined,
  canceledBy: undefined,
  ended_at: undefined,
} as const

/** All fields about the client's plan. `stripeCustomer` is not one of them: the client's invoices are found by it. */
const PLAN_FIELDS = [
  ...['plan_id', 'plan_name', 'plan_description', 'plan_price', 'plan_currency', 'plan_frecuency'],
  ...['plan_extra', 'coupon', 'stripeSubscription', 'start_date', 'planActive', 'planActiveDate', 'status'],
  ...['current_period_end', 'lastDayToPay', 'cancel_at_period_end', 'canceled_at', 'canceledBy', 'ended_at'],
] as (keyof ClientData)[]

const clientOfSubscription = (id: string) => db.Clients.findOne({ 'subscriptionData.stripeSubscription': id })

const changeClient = (clientId: string, changes: Partial<ClientData>) =>
  db.Clients.change(clientId, ({ subscriptionData }) => void Object.assign(subscriptionData, changes))

/** Changes the data of the client who has this subscription, and the subscription itself. */
function changeState(
  id: string,
  ofClient: Partial<ClientData>,
  ofSubscription: Partial<CardSubscription> = {},
) {
  db.CardSubscriptions.change(id, draft => void Object.assign(draft, ofSubscription))
  const client = clientOfSubscription(id)
  if (client) changeClient(client._id, ofClient)
}

/** Replaces everything that is stored about the client's plan. */
const replacePlanData = (clientId: string, data: Partial<ClientData>) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    for (const field of PLAN_FIELDS) delete subscriptionData[field]
    Object.assign(subscriptionData, data)
  })

/** Stores a subscription and returns its id. Call it inside a transaction. */
export const insertSubscription = (wanted: Omit<CardSubscription, '_id' | 'since'>) =>
  db.CardSubscriptions.insert({ ...wanted, _id: `sub_${randomId()}`, since: wanted.paidUntil })

/**
 * Creates the subscription to a plan that a client buys, and returns its id. A trial starts immediately, and ends at
 * `paidUntil`. Without a trial, the client has to pay first, and the trainer starts the service.
 */
export function createSubscription(
  { _id: clientId, subscriptionData }: Client,
  terms: Omit<CardSubscription, '_id' | 'since' | 'endsThen'>,
  planFields: Partial<ClientData>,
  isTrial: boolean,
) {
  stopBilling(clientId, subscriptionData.stripeSubscription)
  const id = insertSubscription({ ...terms, endsThen: false })
  changeClient(clientId, {
    ...planFields,
    ...NOT_ENDING,
    stripeCustomer: terms.customer,
    stripeSubscription: id,
    status: isTrial ? 'trialing' : 'incomplete',
    planActive: isTrial,
    planActiveDate: isTrial ? planFields.start_date : undefined,
  })
  if (isTrial) setPeriodEnd(id, terms.paidUntil)
  return id
}

/**
 * Stores the end of the present period, and schedules the due work that follows it. `due` is the time of this work.
 * Default: the end of the period. If the bank has refused the payment for this period, `due` is the last time to pay.
 */
export function setPeriodEnd(id: string, paidUntil: Date, due = paidUntil) {
  changeState(id, { current_period_end: due }, { paidUntil })
  schedule({ kind: RENEWAL, key: id, at: due, payload: id })
}

/** Returns the last millisecond of the day that is `daysLater` days after `moment`. */
const endOfDay = (zone = 'UTC', moment = now(), daysLater = 0) =>
  new Date(+atLocal(dayIn(zone, moment), 24 * (daysLater + 1), zone) - 1)

/**
 * Returns until when the client can still pay after the bank has refused the charge. Subscriptions in old data have no
 * `payBy`. For them, this is the end of the unpaid period or, if that is later, seven days after the client was asked
 * to pay (`askedAt`).
 */
export const lastMomentToPay = ({ payBy, askedAt = new Date(0), paidUntil, zone }: CardSubscription) =>
  payBy ?? endOfDay(zone, new Date(Math.max(+paidUntil, +askedAt + DAYS_TO_PAY * DAY)))

/**
 * Starts the next period after its charge. If the bank has refused the charge, the client can still pay: the first
 * payment for one day, a renewal for seven days. Returns the last time to pay a refused renewal, and the time zone in
 * which this day ends.
 */
export function startNextPeriod(
  id: string,
  { at, isPaid, ...payment }: Pick<CardSubscription, 'invoice' | 'discount'> & { at: Date; isPaid: boolean },
) {
  const subscription = db.CardSubscriptions.findOne(id)!
  const client = clientOfSubscription(id)!
  const isFirst = hasNeverPaid(client.subscriptionData)
  const zone = zoneOfClient(client)
  const payBy = isPaid || isFirst ? undefined : endOfDay(zone, now(), DAYS_TO_PAY)
  const period = { payBy, paidSince: at, paidMonths: subscription.months, paidAmount: subscription.amount }
  const former = { next: undefined, isPaidBack: undefined, askedAt: undefined, broughtBesides: undefined }
  const status = isPaid ? 'active' : isFirst ? 'incomplete' : 'past_due'
  const lastDayToPay = payBy && { lastDayToPay: dayIn(zone, payBy) }
  changeState(id, { status, ...lastDayToPay }, { ...payment, ...period, ...former })
  setPeriodEnd(id, endOfNextPeriod(subscription), isFirst && !isPaid ? new Date(+at + DAY) : payBy)
  return payBy && { end: payBy, zone }
}

/** Starts a plan whose first payment was made. The paid period starts when the trainer has started the service. */
export function activateSubscription(id: string) {
  changeState(id, { status: 'active' })
  if (waitsForService(clientOfSubscription(id)!.subscriptionData)) waitForService(id)
  else startPaidPeriod(id, now())
}

/** Suspends the billing until the service starts, because the end of the paid period is unknown until then. */
export function waitForService(id: string) {
  cancel(RENEWAL, id)
  changeState(id, { current_period_end: undefined })
}

/** Stores that the service has started, and starts the period that the client has already paid. */
export function storeServiceStart({ _id, subscriptionData }: Client, since: Date) {
  changeClient(_id, { planActive: true, planActiveDate: since })
  if (subscriptionData.status === 'active') startPaidPeriod(subscriptionData.stripeSubscription!, since)
}

function startPaidPeriod(id: string, since: Date) {
  const { discount, months, paidMonths = months, zone } = db.CardSubscriptions.findOne(id)!
  const paidUntil = endOfNextPeriod({ since, months: paidMonths, paidUntil: since, zone })
  db.CardSubscriptions.change(id, draft => {
    draft.paidSince = since
    // If the client has changed to a plan with longer or shorter periods, later periods are counted from the first
    // payment for the new plan.
    draft.since = paidMonths === months ? since : paidUntil
    if (!discount?.end) return
    const { coupon, isCounted } = discount
    // If no payment has used the coupon yet, the months of the discount start with the next payment.
    const restarted = { ...discountOf(coupon, isCounted ? since : paidUntil, zone), isCounted }
    draft.discount = moveDiscount(restarted, { since, paidUntil: draft.since, zone })
  })
  setPeriodEnd(id, paidUntil)
}

/** Continues a plan whose refused renewal is paid. */
export function settleRenewal(id: string, { since, until }: ContinuedPeriod) {
  changeState(id, { status: 'active' })
  if (since) movePeriod(id, since, until)
  else setPeriodEnd(id, until)
}

/**
 * Moves the present period of a subscription to other dates, together with everything that depends on them: the
 * renewals of vouchers, and the end of a coupon.
 */
function movePeriod(id: string, paidSince: Date, paidUntil: Date) {
  const subscription = db.CardSubscriptions.findOne(id)!
  const { months, paidMonths = months, zone = 'UTC' } = subscription
  const former = subscription.paidSince ?? laterByMonths(subscription.paidUntil, -paidMonths, zone)
  const daysOf = (from: Date, to: Date) => ({ sinceDay: dayIn(zone, from), untilDay: dayIn(zone, to) })
  const { _id: clientId } = clientOfSubscription(id)!
  movePlanRenewals(clientId, daysOf(former, subscription.paidUntil), daysOf(paidSince, paidUntil))
  db.CardSubscriptions.change(id, draft => {
    draft.discount = moveDiscount(draft.discount, subscription, paidUntil)
    // Later periods are counted from the start of the present period. If the present period is longer or shorter than
    // usual, they are counted from its end.
    const isWhole = +laterByMonths(paidSince, months, zone) === +paidUntil
    Object.assign(draft, { since: isWhole ? paidSince : paidUntil, paidSince })
  })
  setPeriodEnd(id, paidUntil)
}

/**
 * Cancels the renewal. The plan then lasts until the end of the paid period or, if a payment is open, until the last
 * time to pay. `canceledBy`: the word for the client or the trainer.
 */
export function stopRenewal(client: Client, canceledBy: string) {
  const { _id, paidUntil, payBy = paidUntil } = cardSubscription(client)
  const end = openCardInvoice(_id) ? payBy : paidUntil
  // The paid period starts with the service. If the service has not begun yet, the end of the period is unknown.
  const current_period_end = client.subscriptionData.planActive === false ? undefined : end
  const ending = { cancel_at_period_end: true, canceled_at: now(), canceledBy, current_period_end }
  changeState(_id, ending, { endsThen: true })
}

/** Renews a plan that was canceled. */
export const resumeRenewal = (id: string, discount: CardDiscount | undefined) =>
  changeState(id, NOT_ENDING, { endsThen: false, discount })

/** Changes the plan from the next payment on. If the present plan was canceled, the new one is renewed. */
export const changeTerms = (id: string, terms: Partial<CardSubscription>, planFields: Partial<ClientData>) =>
  changeState(id, { ...planFields, ...NOT_ENDING }, { next: undefined, ...terms, endsThen: false })

/** Cancels the next charge and the scheduled start of the service. */
function stopBilling(clientId: string, id: string | undefined) {
  if (id) cancel(RENEWAL, id)
  cancel('initiateService', clientId)
}

/**
 * Ends a subscription immediately. If the client has used a period without paying for it, the invoice for this period
 * stays open. `isByClient`: the client has canceled a plan before its first payment.
 */
export function endSubscription(
  client: Client,
  status: 'canceled' | 'incomplete_expired',
  at: Date,
  isByClient = false,
) {
  const { stripeSubscription: id = '', current_period_end = at, canceled_at = at } = client.subscriptionData
  stopBilling(client._id, id)
  if (hasNeverPaid(client.subscriptionData)) voidOpenInvoices({ subscription: id })
  // The client can still pay for the last period, and then gets its vouchers. So the renewals of the vouchers are only
  // paused.
  else if (openCardInvoice(id)) pausePlanRenewals(client._id)
  else endPlanRenewals(client._id)
  const ending =
    status === 'canceled'
      ? { cancel_at_period_end: true, current_period_end, canceled_at }
      : // The plan never started, so it has no period. The stored date was the last time to pay.
        { cancel_at_period_end: false, current_period_end: undefined, ...(isByClient && { canceled_at: at }) }
  changeState(id, { status, ended_at: at, ...ending }, { endsThen: true })
}

/**
 * Stores the client's data about a plan that was replaced while its last invoice is open. If the client pays this
 * invoice, `restoreSubscription` needs the data.
 */
export function keepFormerPlan({ subscriptionData }: Client) {
  const { stripeSubscription: id } = subscriptionData
  const former = Object.fromEntries(PLAN_FIELDS.map(field => [field, subscriptionData[field]]))
  if (openCardInvoice(id)) db.CardSubscriptions.change(id!, draft => (draft.former = former))
}

/** A plan that has ended becomes the client's plan again, and lasts until `until`. */
export function restoreSubscription(
  { _id: clientId, subscriptionData }: Client,
  { _id: id, former, months, paidMonths = months, zone = 'UTC' }: CardSubscription,
  { until, isRenewed }: ContinuedPeriod,
  discount: CardDiscount | undefined,
) {
  if (subscriptionData.stripeSubscription !== id) replacePlanData(clientId, former!)
  const ending = isRenewed ? NOT_ENDING : { cancel_at_period_end: true, ended_at: undefined }
  changeState(id, { status: 'active', ...ending }, { discount, endsThen: !isRenewed, former: undefined })
  movePeriod(id, laterByMonths(until, -paidMonths, zone), until)
}

/** Makes a client a guest, who has no plan. */
export const removeSubscription = (clientId: string) =>
  replacePlanData(clientId, { status: 'activeGuest', plan_name: 'Invitado' })
