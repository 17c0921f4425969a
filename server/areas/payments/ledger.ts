/**
 * Records all card payments, in place of a card provider. Every payment, refund and payout is a movement of the
 * business's account. The money of a payment is available after three days, and is paid out on the next Monday.
 */
import { randomId } from '@/both/ids'
import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'
import { repeatWork } from '../../work/dueWork'
import { db } from '../../store/store'
import { countCoupon } from '../products'
import { paidFieldsOf, createCardInvoice, refundCardInvoice, type SoldProduct } from './cardInvoices'
import { paymentDay } from './paymentDays'
import type { CardCharge, CardMovement } from '../../store/serverTables'

const DAY = 24 * 3_600_000
const daysLater = (moment: Date, days: number) => new Date(+moment + days * DAY)
const feeOf = (amount: number) => Math.round(amount * 0.015) + 25

const addMovement = (movement: Omit<CardMovement, '_id' | 'net'>) =>
  db.CardMovements.insert({
    ...movement,
    _id: `txn_${randomId()}`,
    net: movement.amount - movement.fee,
  })

interface CardPayment {
  /** The connected account of the business: `paymentsData.stripe_user_id`. */
  account: string
  /** The id of the client at the card provider: `subscriptionData.stripeCustomer`. */
  customer: string
  /** The ids of the subscription and its plan. Only set for payments of a subscription. */
  subscription?: string
  plan?: string
  /** The id of a coupon. One use of the coupon is counted when the payment succeeds. */
  coupon?: string
  product?: SoldProduct
  /** In cents. */
  amount: number
  currency: string
  /** A text of the card provider, which the page translates. */
  description: 'Subscription creation' | 'Subscription update' | 'Payment for Invoice'
  outcome?: CardCharge['status']
  at?: Date
}

/**
 * Charges a client's card, and returns the id of the invoice. Everything that is sold must be paid through this
 * function, so that it appears in the invoices, sales, movements, statistics, balance and payouts. Call it in the
 * transaction that gives the client what was bought.
 */
export function takeCardPayment({
  outcome = 'succeeded',
  at = now(),
  subscription,
  plan,
  coupon,
  product,
  ...payment
}: CardPayment) {
  const { amount: total, description: _, ...billed } = payment
  // If there is nothing to pay, the card is not charged.
  const status = outcome === 'succeeded' || !total ? 'paid' : 'open'
  const invoice = createCardInvoice(
    { ...billed, subscription, plan, coupon, total, status, createdAt: at },
    product,
  )
  if (status === 'paid') countCoupon(payment.account, coupon)
  if (total) charge({ ...payment, invoice, status: outcome, createdAt: at })
  return invoice
}

function charge(attempt: Omit<CardCharge, '_id' | 'day'>) {
  const { account, amount, currency, description, createdAt } = attempt
  const day = paymentDay(db.CardInvoices.findOne(attempt.invoice)!, createdAt)
  db.CardCharges.insert({ ...attempt, day, _id: `ch_${randomId()}` })
  if (attempt.status !== 'succeeded') return
  const availableAt = daysLater(createdAt, 3)
  addMovement({
    account,
    amount,
    currency,
    description,
    createdAt,
    day,
    availableAt,
    type: 'charge',
    fee: feeOf(amount),
  })
}

/** Pays an open invoice. Call it inside a transaction. */
export function payCardInvoice(id: string) {
  const invoice = db.CardInvoices.findOne({ _id: id, status: 'open' }) ?? refuse('notFound')
  const { account, customer, currency, total: amount, coupon } = invoice
  const createdAt = now()
  countCoupon(account, coupon)
  db.CardInvoices.change(id, draft => {
    Object.assign(draft, { status: 'paid' }, paidFieldsOf(invoice, createdAt))
  })
  charge({
    account,
    customer,
    currency,
    amount,
    invoice: id,
    description: 'Payment for Invoice',
    status: 'succeeded',
    createdAt,
  })
  return invoice
}

/** Refunds an amount of a paid invoice, in cents. */
export function refundCardPayment(account: string, invoiceId: string, amount: number, at = now()) {
  const invoice = refundCardInvoice(account, invoiceId, amount, at)
  const { currency, number } = invoice
  const common = { account, currency, description: number, createdAt: at, availableAt: at }
  const day = paymentDay(invoice, at)
  addMovement({ ...common, day, type: 'refund', amount: -amount, fee: 0 })
  return invoice
}

/** Returns the available and the pending balance of an account, in cents by currency. */
export function balanceOf(account: string, at = now()) {
  const available = new Map<string, number>()
  const pending = new Map<string, number>()
  for (const { net, currency, availableAt } of db.CardMovements.find({ account })) {
    const part = availableAt <= at ? available : pending
    part.set(currency, (part.get(currency) ?? 0) + net)
  }
  return { available, pending }
}

/** Sends the available balance to the bank. */
export function payOut(account: string, at = now()) {
  for (const [currency, amount] of balanceOf(account, at).available) {
    if (amount <= 0) continue
    const arrivesAt = daysLater(at, 3)
    const common = { account, currency, createdAt: at, day: paymentDay({ account }, at) }
    const arrival = { arrivesAt, arrivalDay: paymentDay({ account }, arrivesAt) }
    db.CardPayouts.insert({ ...common, ...arrival, _id: `po_${randomId()}`, amount })
    addMovement({
      ...common,
      type: 'payout',
      amount: -amount,
      fee: 0,
      description: 'STRIPE PAYOUT',
      availableAt: at,
    })
  }
}

const nextMonday = (after: Date) => {
  const days = 7 - ((after.getDay() + 6) % 7)
  return new Date(after.getFullYear(), after.getMonth(), after.getDate() + days, 6)
}
repeatWork('payOut', nextMonday, () => db.CardAccounts.find().forEach(({ _id }) => payOut(_id)))
