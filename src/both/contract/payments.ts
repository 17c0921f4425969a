import { z } from 'zod'
import { done, id, idOf, keyOf, method, publication, text, type Shape } from './define'

export const RECEIPT_STATES = ['payed', 'pending'] as const
export type ReceiptState = (typeof RECEIPT_STATES)[number]

/** A payment that a client made without the card provider. */
export const receiptShape = z.looseObject({
  _id: idOf('Receipts'),
  /** The owner of the team. */
  professionalId: id,
  clientId: id,
  /** Quantity, price and tax rate as typed. */
  products: z.array(
    z.looseObject({ name: z.string(), quantity: z.string(), price: z.string(), tax: z.string().optional() }),
  ),
  /** In old receipts, the one tax rate of all lines. */
  tax: z.looseObject({ value: z.string() }).optional(),
  /** A percentage. */
  disscount: z.looseObject({ name: z.string(), value: z.string() }).optional(),
  date: z.date(),
  payMethod: z.string(),
  state: z.enum(RECEIPT_STATES),
  information: z.string().optional(),
  /** What the client pays, taxes included. */
  total: z.number(),
  currency: z.string(),
})
export type Receipt = Shape<typeof receiptShape>
export type ReceiptLine = Receipt['products'][number]

/** An invoice as the card provider tells it; amounts in cents. */
const invoiceShape = z.object({
  id: z.string(),
  /** In seconds. */
  created: z.number(),
  total: z.number(),
  currency: z.string(),
  /** What has been refunded. */
  post_payment_credit_notes_amount: z.number(),
  /** "paid", "void", or another word of the provider's. */
  status: z.string(),
  number: z.string(),
  customer: z.string(),
  invoice_pdf: z.string(),
})
export type Invoice = Shape<typeof invoiceShape>

/** The provider's id of the team's payment account. The server goes by the one it has stored. */
const account = text(100).optional()

export const methods = {
  /** A page of invoices, the newest first: the first page, or the one after or before the invoice `item`. */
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
      }),
    ],
    z.object({ data: z.array(invoiceShape), has_more: z.boolean() }),
  ),
  /** Refunds so many cents of an invoice. */
  createCreditNote: method(
    'owner',
    [z.object({ invoiceId: text(100), stripeAccount: account, amount: z.int().min(1) })],
    done,
  ),

  updateReceiptState: method(
    'accessPlanAndProducts',
    [z.object({ receiptId: idOf('Receipts'), newState: z.enum(RECEIPT_STATES) })],
    done,
  ),
  removeReceipt: method('accessPlanAndProducts', [z.object({ receiptId: idOf('Receipts') })], done),
  getClientNameById: method('team', [z.object({ clientId: idOf('Clients') })], z.string()),
}

export const publications = {
  /** Of all clients that the caller looks after, or of one. */
  allReceipts: publication('team', [idOf('Clients').optional()], ['Receipts']),
}
