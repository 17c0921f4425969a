import { db } from '../../store/store'
import type { CardInvoice } from '../../store/serverTables'
import { dateInText, serverText } from '../../texts'
import { amountInText, clientOf, openInvoicesOf } from '../payments'
import { voucherOffersFor, zoneOfClient } from '../vouchers'
import { resultOfPayment } from './latePayment'
import { nextPayment } from './nextPayment'

const nameOf = (plan: string) => db.SubscriptionPlans.findOne(plan)?.name

/**
 * Returns a text, in all languages, that says what the client gets if this open invoice is paid today. Pages show the
 * text with the invoice.
 */
export function describeOpenInvoice(invoice: CardInvoice) {
  const client = clientOf(invoice)
  const subscription = db.CardSubscriptions.findOne(invoice.subscription ?? '')
  if (!client || !subscription) return undefined
  const { brings, period } = resultOfPayment(client, subscription)
  const { cents, currency } = nextPayment(client, subscription)
  const isOver = brings === 'vouchers'
  const { plan: paid = subscription.plan } = invoice
  const { packsOf } = subscription
  const paidPlan = db.SubscriptionPlans.findOne(paid)
  const vouchers = paidPlan ? voucherOffersFor(client, paidPlan) : []
  const other = openInvoicesOf(invoice.customer).find(({ _id }) => _id !== invoice._id)
  return serverText('payments.brings', {
    plan: invoice.sold?.name ?? nameOf(paid),
    isFirst: brings === 'start',
    isOver,
    // Vouchers that are not renewed only come with the first payment.
    bringsSessions: isOver && vouchers.some(({ renew }) => renew || packsOf !== paid),
    until: period && dateInText(period.until, zoneOfClient(client)),
    price: period?.isRenewed ? amountInText(cents, currency) : undefined,
    nextPlan: period?.isRenewed && subscription.plan !== paid ? nameOf(subscription.plan) : undefined,
    isLast: period && !period.isRenewed,
    other: isOver ? undefined : other?.sold?.name,
  })
}
