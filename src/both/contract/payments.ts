import { z } from 'zod'
import {
  addedLater,
  day,
  done,
  id,
  idOf,
  keyOf,
  list,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'
import { pageAdded, pageWanted } from './lists'

export const RECEIPT_STATES = ['payed', 'pending'] as const
export const PAY_METHODS = ['bankCard', 'transfer', 'bizum', 'cash', 'paypal'] as const
export type ReceiptState = (typeof RECEIPT_STATES)[number]

/** A payment that a client made without the card provider. */
export const receiptShape = z.looseObject({
  _id: idOf('Receipts'),
  /** The professional id of the team's owner. */
  professionalId: id,
  clientId: id,
  /** The name of the client when the receipt was written. Missing in old receipts of deleted clients. */
  payer: z.looseObject({ name: z.string(), email: z.string().optional() }).optional(),
  /** Quantity, price and tax rate as typed. */
  products: z.array(
    z.looseObject({ name: z.string(), quantity: z.string(), price: z.string(), tax: z.string().optional() }),
  ),
  /** In old receipts: the tax rate of all lines. */
  tax: z.looseObject({ value: z.string() }).optional(),
  /** `value` is a percentage. */
  disscount: z.looseObject({ name: z.string(), value: z.string() }).optional(),
  /** The day of the payment, as noon in UTC. */
  date: moment,
  payMethod: z.string(),
  state: z.enum(RECEIPT_STATES),
  information: z.string().optional(),
  /** The amount that the client pays, taxes included. */
  total: z.number(),
  currency: z.string(),
})
export type Receipt = Shape<typeof receiptShape>
export type ReceiptLine = Receipt['products'][number]

/** An invoice of the card provider. Amounts are in cents. */
const invoiceShape = z.object({
  id: z.string(),
  /** In seconds since 1970. */
  created: z.number(),
  /**
   * The day of the invoice, in the time zone that the business had at that time. Pages show this day, not `created`.
   */
  day,
  total: z.number(),
  currency: z.string(),
  /** The refunded amount. */
  post_payment_credit_notes_amount: z.number(),
  /** "paid", "void", or another status of the provider. */
  status: z.string(),
  number: z.string(),
  customer: z.string(),
  /** The name and the email address of the client when the invoice was written. */
  customer_name: z.string(),
  customer_email: z.string(),
  invoice_pdf: z.string(),
  /**
   * The vouchers that were sold with the invoice, and how many sessions are left. A refund of the whole amount deletes
   * them.
   */
  packs: z.array(z.object({ name: z.string(), left: z.number() })).optional(),
  /** When the client will pay for the plan again. "afterStart": unknown until the service starts. */
  nextCharge: moment.or(z.literal('afterStart')).optional(),
})
export type Invoice = Shape<typeof invoiceShape>

/** Money that came into the payment account or left it. Amounts are in cents. */
const movementShape = z.object({
  id: z.string(),
  /** In seconds since 1970. */
  created: z.number(),
  day,
  /** "charge", "payout", or another type of the provider. */
  type: z.string(),
  amount: z.number(),
  fee: z.number(),
  net: z.number(),
  currency: z.string(),
  description: z.string(),
})
export type Movement = Shape<typeof movementShape>

/** A card payment of a client, successful or not. */
const chargeShape = z.object({
  id: z.string(),
  created: z.number(),
  day,
  amount: z.number(),
  amount_refunded: z.number(),
  currency: z.string(),
  status: z.string(),
  description: z.string(),
  customer: z.object({ id: z.string(), name: z.string(), email: z.string() }),
})
export type Charge = Shape<typeof chargeShape>

/** A transfer from the payment account to the bank. */
const payoutShape = z.object({
  id: z.string(),
  created: z.number(),
  day,
  arrival_date: z.number(),
  arrivalDay: day,
  amount: z.number(),
  currency: z.string(),
  /** "in_transit", "paid", or another status of the provider. */
  status: z.string(),
})
export type Payout = Shape<typeof payoutShape>

const inCurrency = z.object({ amount: z.number(), currency: z.string() })

/** One page of a list of payments. The search also finds amounts by their first digits: "49" finds 49.90. */
const page = pageWanted.extend({
  sort: z
    .object({ key: z.enum(['created', 'type', 'net', 'amount', 'fee']), descending: z.boolean() })
    .optional(),
})
export type RowsWanted = Shape<typeof page>

const pageOf = <T extends z.ZodType>(row: T) => z.object({ data: z.array(row), total: z.number() })

const cents = z.int().min(-1e12).max(1e12).optional()

/** The content of a receipt. The server adds the author, the total and the currency. */
const receiptToSave = z.object({
  clientId: idOf('Clients'),
  products: list(
    z.object({
      name: text(200).min(1),
      quantity: z.string().regex(/^[1-9]\d{0,5}$/),
      price: z.string().regex(/^\d{1,7}(\.\d{1,2})?$/),
      tax: z.string().regex(/^\d{1,3}(\.\d{1,4})?$/),
    }),
    100,
  ).min(1),
  disscount: z.object({
    name: text(200),
    value: z.string().regex(/^(100(\.0{1,2})?|\d{1,2}(\.\d{1,2})?)?$/),
  }),
  date: moment,
  payMethod: z.enum(PAY_METHODS),
  state: z.enum(RECEIPT_STATES),
  information: text(2000),
})
export type ReceiptToSave = Shape<typeof receiptToSave>

/** The card provider's id of the payment account. The server ignores this argument, and uses the stored id. */
const account = text(100).optional()

const mostClients = z.int().min(-1).max(1_000_000)

export const methods = {
  /**
   * Returns a page of invoices, newest first. Without `item`, returns the first page. If `item` is the id of an
   * invoice, returns the page after this invoice or, with `loadNewer`, the page before it.
   */
  stripeInvoicesList: method(
    'team',
    [
      z.object({
        stripe_user_id: account,
        has_more: z.boolean(),
        loadNewer: z.boolean(),
        item: text(100).or(z.literal(false)),
        /** Only the invoices of this customer. */
        stripeCustomer: keyOf('Clients', 'subscriptionData.stripeCustomer', 100).optional(),
        /** A part of the invoice number, or of the client's name or email address. */
        search: text(200).optional(),
      }),
    ],
    z.object({ data: z.array(invoiceShape), has_more: z.boolean() }),
  ),
  /**
   * Refunds an amount in cents. The second argument is the already refunded amount that the page has shown. It prevents
   * that the same refund is made twice from two windows.
   */
  createCreditNote: method(
    'owner',
    [
      z.object({ invoiceId: text(100), stripeAccount: account, amount: z.int().min(1) }),
      addedLater(z.int().min(0)),
    ],
    done,
  ),

  /** Connects a payment account to the business, with the code that the card provider has issued. */
  expressAccountConnection: method('owner', [text(200)], done),
  /** Returns a link to the dashboard of the card provider. */
  stripeCreateLoginLink: method('owner', [account], z.object({ url: z.string() })),
  stripeRetrieveBalance: method(
    'owner',
    [account],
    z.object({ available: z.array(inCurrency), pending: z.array(inCurrency) }),
  ),
  stripePayoutsListInTransit: method('owner', [account], z.object({ data: z.array(payoutShape) })),
  stripePayoutsList: method('owner', [account, page.optional()], pageOf(payoutShape)),
  stripeChargesList: method('owner', [account, page.optional()], pageOf(chargeShape)),
  /** Returns how many charges of a period succeeded, are pending or failed. The first and the last day are included. */
  stripeChargesListLimitByDate: method(
    'owner',
    [
      z.object({
        stripeUserId: account,
        pastLimitDate: moment.or(z.literal('all')),
        futureLimitDate: moment,
      }),
    ],
    z.object({ succeeded: z.number(), pending: z.number(), failed: z.number() }),
  ),
  stripeBalanceTransactionsList: method('owner', [account, page.optional()], pageOf(movementShape)),
  /**
   * Returns the payments into and out of the payment account that match a filter. The first and last day, and the
   * lowest and highest amount, are included.
   */
  stripeBalanceTransactionsListFilter: method(
    'owner',
    [
      z.object({
        stripeUserId: account,
        startDate: moment.nullable(),
        endDate: moment.nullable(),
        type: z.enum(['payout', 'charge']).nullable(),
        lowest: cents,
        highest: cents,
      }),
      page.optional(),
    ],
    pageOf(movementShape),
  ),
  countAllClients: method(
    'owner',
    [],
    z.object({ activeClientsPay: z.number(), activeClientsGuest: z.number() }),
  ),
  /**
   * Sets how many active clients the business accepts. -1: no limit. The second argument is the limit before the edit.
   */
  modifyMaxActiveClients: method('owner', [mostClients, addedLater(mostClients)], done),

  /** Returns the id of the receipt. */
  saveReceipt: method('owner', [z.object({ receipt: receiptToSave })], id),
  updateReceiptState: method(
    'accessPlanAndProducts',
    [z.object({ receiptId: idOf('Receipts'), newState: z.enum(RECEIPT_STATES) })],
    done,
  ),
  removeReceipt: method('accessPlanAndProducts', [z.object({ receiptId: idOf('Receipts') })], done),
  getClientNameById: method('team', [z.object({ clientId: idOf('Clients') })], z.string()),
}

const receiptsWanted = z.object({
  clientId: idOf('Clients').optional(),
  /** The start of the period, included. */
  from: moment.optional(),
  /** The end of the period, not included. */
  before: moment.optional(),
  lowest: z.number().optional(),
  highest: z.number().optional(),
  states: list(z.enum(RECEIPT_STATES), 2).optional(),
})
export type ReceiptsWanted = Shape<typeof receiptsWanted>

export const publications = {
  /** The receipts that the caller may see, newest first, with their clients. */
  allReceipts: publication(
    'team',
    [pageAdded, addedLater(receiptsWanted, {})],
    ['Receipts', 'Clients'],
    ['found'],
  ),
  receiptById: publication('team', [idOf('Receipts')], ['Receipts']),
  /** `payed` and `pending` are numbers of receipts. Names with a currency, such as `payed eur`, are sums in cents. */
  receiptSums: publication(
    'team',
    [z.object({ from: moment.optional(), before: moment })],
    [],
    [] as (ReceiptState | `${ReceiptState} ${string}`)[],
  ),
}
