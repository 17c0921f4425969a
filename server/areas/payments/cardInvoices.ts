import { nextChargeAt, willBeCharged, waitsForService } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import type { Invoice } from '@/both/contract/payments'
import { randomId } from '@/both/ids'
import { containsText } from '@/both/plainText'
import type { Plan } from '@/both/contract/products'
import { fullName, languageOf } from '@/both/people'
import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'
import { recipientOf } from '../../mails/recipients'
import { db } from '../../store/store'
import { vouchersBoughtWith } from '../vouchers'
import { paymentDay } from './paymentDays'
import { prefixOf, sellerOf } from './seller'
import type { CardInvoice } from '../../store/serverTables'

/** The plan or add-on that was sold. */
export type SoldProduct = Pick<Plan, 'name' | 'taxStripeId'>

function soldProductOf(account: string, { name, taxStripeId }: SoldProduct) {
  const taxes = sellerOf(account)?.paymentsData?.stripeTax
  const tax = taxes?.find(({ stripe_taxRate }) => stripe_taxRate === taxStripeId)
  return { name, ...(tax && { tax: { name: tax.name, percentage: tax.percentage } }) }
}

export const clientOf = ({ customer }: Pick<CardInvoice, 'customer'>) =>
  db.Clients.findOne({ 'subscriptionData.stripeCustomer': customer })

/** Returns the buyer's language, or the seller's if the buyer was deleted. */
export const languageFor = (invoice: Pick<CardInvoice, 'account' | 'customer'>) => {
  const client = clientOf(invoice)
  return client ? recipientOf(client).language : languageOf(sellerOf(invoice.account))
}

export const asPayer = (client: Client) => ({
  name: fullName(client),
  email: client.personalData.email ?? '',
})

/**
 * Returns the payer that is stored in the invoice. Older invoices do not contain the payer. For them, returns the
 * present name and email of the client.
 */
export function payerOf({ payer, customer }: Pick<CardInvoice, 'payer' | 'customer'>) {
  const client = payer ? undefined : clientOf({ customer })
  return payer ?? (client ? asPayer(client) : { name: '', email: '' })
}

/**
 * Returns the fields that are stored when an invoice is paid: the time, the day, and whether the client pays for this
 * plan for the first time.
 */
export function paidFieldsOf(
  invoice: Pick<CardInvoice, 'account' | 'customer' | 'subscription' | 'plan'>,
  paidAt: Date,
) {
  const { customer, plan } = invoice
  const isFirst = !!plan && !db.CardInvoices.findOne({ customer, plan, paidAt: { $ne: null } })
  return { paidAt, paidDay: paymentDay(invoice, paidAt), ...(isFirst && { isFirst }) }
}

/** Creates an invoice with the next number of the account. Call it inside a transaction. */
export function createCardInvoice(
  invoice: Omit<CardInvoice, '_id' | 'number' | 'day' | 'payer' | 'creditNotes' | 'sold'>,
  product?: SoldProduct,
) {
  const { account } = invoice
  const count = db.CardInvoices.count({ account }) + 1
  return db.CardInvoices.insert({
    ...invoice,
    ...(invoice.status === 'paid' && paidFieldsOf(invoice, invoice.createdAt)),
    _id: `in_${randomId()}`,
    number: `${prefixOf(account)}-${String(count).padStart(4, '0')}`,
    day: paymentDay(invoice, invoice.createdAt),
    payer: payerOf(invoice),
    ...(product && { sold: soldProductOf(account, product) }),
    creditNotes: [],
  })
}

// Invoices that were created at the same time are sorted by number.
const NEWEST = { sort: { createdAt: -1, number: -1 } } as const

/** Returns the newest unpaid invoice of a subscription. */
export const openCardInvoice = (subscription: string | undefined) =>
  subscription ? db.CardInvoices.findOne({ subscription, status: 'open' }, NEWEST) : undefined

/** Returns all unpaid invoices of a client, newest first. */
export const openInvoicesOf = (customer: string | undefined) =>
  customer ? db.CardInvoices.find({ customer, status: 'open' }, NEWEST) : []

/**
 * Voids all open invoices of a subscription or of a client, for example because the plan never started. Returns these
 * invoices.
 */
export const voidOpenInvoices = (of: Partial<Pick<CardInvoice, 'subscription' | 'customer'>>) => {
  const open = db.CardInvoices.find({ ...of, status: 'open' }, NEWEST)
  for (const { _id } of open) db.CardInvoices.change(_id, invoice => (invoice.status = 'void'))
  return open
}

/** Returns the amount that was refunded so far, in cents. */
export const refundedAmount = ({ creditNotes }: CardInvoice) =>
  creditNotes.reduce((sum, { amount }) => sum + amount, 0)

/** Adds a refund to a paid invoice. `amount` is in cents. Call it inside a transaction. */
export function refundCardInvoice(account: string, id: string, amount: number, createdAt = now()) {
  const invoice = db.CardInvoices.findOne({ _id: id, account, status: 'paid' })
  if (!invoice) return refuse('notFound')
  if (amount > invoice.total - refundedAmount(invoice)) refuse('tooMuch')
  const day = paymentDay(invoice, createdAt)
  db.CardInvoices.change(id, draft => draft.creditNotes.push({ amount, createdAt, day }))
  return invoice
}

/**
 * Returns when the next payment for the client's plan is charged, if the invoice is for a plan. "afterStart": the service
 * has not started yet.
 */
export const nextChargeOf = ({ customer, plan }: CardInvoice) => {
  const held = plan ? clientOf({ customer })?.subscriptionData : undefined
  if (!held || !willBeCharged(held)) return undefined
  return waitsForService(held) ? 'afterStart' : nextChargeAt(held, now())
}

const toInvoice = (invoice: CardInvoice): Invoice => {
  const { _id, customer, number, status, total, currency, createdAt, day } = invoice
  const payer = payerOf(invoice)
  return {
    id: _id,
    customer,
    number,
    status,
    total,
    currency,
    day,
    created: Math.trunc(createdAt.getTime() / 1000),
    customer_name: payer.name,
    customer_email: payer.email,
    post_payment_credit_notes_amount: refundedAmount(invoice),
    invoice_pdf: `/invoices/${_id}.pdf`,
    packs: vouchersBoughtWith(customer, _id),
    nextCharge: nextChargeOf(invoice),
  }
}

const PAGE_SIZE = 10

interface InvoiceQuery {
  customer?: string
  /** The id of an invoice. The page of invoices starts after this invoice or, if `newer` is true, ends before it. */
  item?: string
  newer?: boolean
  search?: string
  /** Whether the search also finds the email addresses of the payers. */
  searchesEmails?: boolean
}

const matchesSearch = (invoice: CardInvoice, typed: string, searchesEmails: boolean) => {
  const { name, email } = payerOf(invoice)
  return [invoice.number, name, searchesEmails ? email : ''].some(text => containsText(text, typed))
}

/** Returns one page of an account's invoices, newest first. */
export function cardInvoices(
  account: string,
  { customer, item, newer, search, searchesEmails = false }: InvoiceQuery,
) {
  const invoices = db.CardInvoices.find({ account, ...(customer && { customer }) }, NEWEST)
  const all = search?.trim()
    ? invoices.filter(invoice => matchesSearch(invoice, search, searchesEmails))
    : invoices
  const at = all.findIndex(({ _id }) => _id === item)
  const [start, end] = newer ? [Math.max(0, at - PAGE_SIZE), at] : [at + 1, at + 1 + PAGE_SIZE]
  return { data: all.slice(start, end).map(toInvoice), has_more: end < all.length }
}
