import { nameOf } from '@/both/people'
import { Clients } from '@/collections'
import { wordOf } from '@/core/helpers/wordOf'
import { t } from '@/i18n'
import type { StatusChip } from '@/kit/statusChip'

// What the card provider calls its movements, payments, invoices and payouts.

export const stripeTransactionType = wordOf({
  charge: 'payments.general.CHARGE',
  payout: 'payments.general.PAYOUT',
})
const transactionWord = wordOf({
  'Subscription creation': 'payments.general.CREATEDSUBSCRIPTION',
  'Subscription update': 'payments.general.UPDATEDSUBSCRIPTION',
  'Payment for Invoice': 'payments.general.PAYEDINVOICE',
  'STRIPE PAYOUT': 'payments.general.STRIPEPAY',
})
export const stripeTransactionDesc = (description?: string) => transactionWord(description) ?? description

/** A status that the system does not know is shown as the provider names it. */
const unknown = (status = ''): StatusChip => ({ kind: 'warning', text: status })

export const paymentIntentChip = (status?: string): StatusChip => {
  if (status === 'succeeded') return { kind: 'ok', text: 'Correcto' }
  if (status === 'canceled') return { kind: 'neutral', text: 'Cancelado' }
  return status === 'refunded' ? { kind: 'warning', text: 'Reembolsado' } : unknown(status)
}
export const invoiceChip = (status?: string): StatusChip => {
  if (status === 'paid') return { kind: 'ok', text: t('payments.general.PAYEDINVOICEWORD') }
  if (status === 'open') return { kind: 'warning', text: t('payments.general.OPENINVOICEWORD') }
  return status === 'void'
    ? { kind: 'neutral', text: t('payments.general.NULLINVOICEWORD') }
    : unknown(status)
}
export const payoutChip = (status?: string): StatusChip => {
  if (status === 'in_transit') return { kind: 'primary', text: t('payments.traloPaySummary.INTRANSIT') }
  return status === 'paid' ? { kind: 'ok', text: t('payments.traloPaySummary.COMPLETED') } : unknown(status)
}

export const clientNameAndEmailByStripeCustomer = (customer: string) => {
  const data = Clients.findOne({ 'subscriptionData.stripeCustomer': customer })?.personalData
  return data && [nameOf(data), data.email && `(${data.email})`].filter(Boolean).join(' ')
}
