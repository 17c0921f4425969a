import { randomId } from '@/both/ids'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { onEvery } from '../../work/dueWork'
import { db } from '../../store/store'
import { countCoupon } from '../products'
import { arrivalOf, createCardInvoice, refundCardInvoice, type Sold } from './cardInvoices'
import { paymentDay } from './paymentDays'
import type { CardCharge, CardMovement } from '../../store/serverTables'

const DAY = 24 * 3_600_000
const later = (moment: Date, days: number) => new Date(+moment + days * DAY)
const feeOf = (amount: number) => Math.round(amount * 0.015) + 25

const move = (movement: Omit<CardMovement, '_id' | 'net'>) =>
  db.CardMovements.insert({
    ...movement,
    _id: `txn_${randomId()}`,
    net: movement.amount - movement.fee,
  })

interface CardPayment {
  /** The connected account of the business: `paymentsData.stripe_user_id`. */
  account: string
  /** The client, by `subscriptionData.stripeCustomer`. */
  customer: string
  /** When it is a payment of a subscription, and for which plan. */
  subscription?: string
  plan?: string
  /** Of a coupon that counts as used once the money has arrived. */
  coupon?: string
  product?: Sold
  /** In cents. */
  amount: number
  currency: string
  /** In the provider's words, which the page translates. */
  description: 'Subscription creation' | 'Subscription update' | 'Payment for Invoice'
  outcome?: CardCharge['status']
  at?: Date
}

/**
 * A client pays by card. Whatever is sold goes through here, and then shows everywhere: among the invoices, the
 * sales and the movements, in the figures of its period, in the balance, and with the next payout. Belongs into a
 * transaction, with what the client gets for it. Gives the id of the invoice.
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
  // Who gets something for nothing is not charged.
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
  const availableAt = later(createdAt, 3)
  move({
    ...{ account, amount, currency, description, createdAt, day, availableAt },
    type: 'charge',
    fee: feeOf(amount),
  })
}

/** The money of an open invoice arrives after all. Belongs into a transaction. */
export function payCardInvoice(id: string) {
  const invoice =
    db.CardInvoices.findOne({ _id: id, status: 'open' }) ??
    refuse('notFound', 'Esta factura ya no está pendiente de pago.')
  const { account, customer, currency, total: amount, coupon } = invoice
  const createdAt = now()
  countCoupon(account, coupon)
  db.CardInvoices.change(id, draft => {
    Object.assign(draft, { status: 'paid' }, arrivalOf(invoice, createdAt))
  })
  charge({
    ...{ account, customer, currency, amount, invoice: id },
    description: 'Payment for Invoice',
    status: 'succeeded',
    createdAt,
  })
  return invoice
}

/** Gives back so many cents of a paid invoice. */
export function refundCardPayment(account: string, invoiceId: string, amount: number, at = now()) {
  const invoice = refundCardInvoice(account, invoiceId, amount, at)
  const { currency, number } = invoice
  const common = { account, currency, description: number, createdAt: at, availableAt: at }
  const day = paymentDay(invoice, at)
  move({ ...common, day, type: 'refund', amount: -amount, fee: 0 })
  return invoice
}

/** What an account holds, by currency. */
export function balanceOf(account: string, at = now()) {
  const available = new Map<string, number>()
  const pending = new Map<string, number>()
  for (const { net, currency, availableAt } of db.CardMovements.find({ account })) {
    const part = availableAt <= at ? available : pending
    part.set(currency, (part.get(currency) ?? 0) + net)
  }
  return { available, pending }
}

/** Sends to the bank whatever can go there. */
export function payOut(account: string, at = now()) {
  for (const [currency, amount] of balanceOf(account, at).available) {
    if (amount <= 0) continue
    const arrivesAt = later(at, 3)
    const common = { account, currency, createdAt: at, day: paymentDay({ account }, at) }
    const arrival = { arrivesAt, arrivalDay: paymentDay({ account }, arrivesAt) }
    db.CardPayouts.insert({ ...common, ...arrival, _id: `po_${randomId()}`, amount })
    move({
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
onEvery('payOut', nextMonday, () => db.CardAccounts.find().forEach(({ _id }) => payOut(_id)))
