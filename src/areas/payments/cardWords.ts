/** Translates the words of the card provider for transactions, payments, invoices and payouts. */
import { nameOf } from '@/both/people'
import { Clients } from '@/collections'
import { wordOf } from '@/core/helpers/wordOf'
import { t, type TextKey } from '@/i18n'
import type { StatusChip } from '@/kit/statusChip'
export const stripeTransactionType = wordOf({
  charge: 'payments.general.CHARGE',
  payout: 'payments.general.PAYOUT',
  refund: 'payments.general.REFUND',
})
const transactionWord = wordOf({
  'Subscription creation': 'payments.general.CREATEDSUBSCRIPTION',
  'Subscription update': 'payments.general.UPDATEDSUBSCRIPTION',
  'Payment for Invoice': 'payments.general.PAYEDINVOICE',
  'STRIPE PAYOUT': 'payments.general.STRIPEPAY',
})
export const stripeTransactionDesc = (description?: string) => transactionWord(description) ?? description

type Chips = Readonly<Record<string, readonly [kind: StatusChip['kind'], key: TextKey]>>
/** Returns a function that converts a status to a label. An unknown status is shown unchanged. */
const chipOf =
  (chips: Chips) =>
  (status = ''): StatusChip => {
    const [kind, key] = (Object.hasOwn(chips, status) && chips[status]) || (['warning'] as const)
    return { kind, text: key ? t(key) : status }
  }

export const paymentIntentChip = chipOf({
  succeeded: ['ok', 'payments.states.SUCCEEDED'],
  refunded: ['warning', 'payments.states.REFUNDED'],
  pending: ['warning', 'payments.states.PROCESSING'],
  processing: ['warning', 'payments.states.PROCESSING'],
  requires_payment_method: ['warning', 'payments.general.OPENINVOICEWORD'],
  requires_confirmation: ['warning', 'payments.general.OPENINVOICEWORD'],
  requires_action: ['warning', 'payments.general.OPENINVOICEWORD'],
  requires_capture: ['warning', 'payments.states.PROCESSING'],
  failed: ['error', 'payments.states.FAILED'],
  canceled: ['neutral', 'payments.states.CANCELED'],
})
export const invoiceChip = chipOf({
  paid: ['ok', 'payments.general.PAYEDINVOICEWORD'],
  open: ['warning', 'payments.general.OPENINVOICEWORD'],
  uncollectible: ['error', 'payments.states.UNCOLLECTIBLE'],
  draft: ['neutral', 'payments.states.DRAFT'],
  void: ['neutral', 'payments.general.NULLINVOICEWORD'],
})
export const payoutChip = chipOf({
  paid: ['ok', 'payments.traloPaySummary.COMPLETED'],
  in_transit: ['primary', 'payments.traloPaySummary.INTRANSIT'],
  pending: ['warning', 'payments.general.PENDING'],
  failed: ['error', 'payments.states.PAYOUTFAILED'],
  canceled: ['neutral', 'payments.states.PAYOUTCANCELED'],
})

export const clientNameAndEmailByStripeCustomer = (customer: string) => {
  const data = Clients.findOne({ 'subscriptionData.stripeCustomer': customer })?.personalData
  return data && [nameOf(data), data.email && `(${data.email})`].filter(Boolean).join(' ')
}
