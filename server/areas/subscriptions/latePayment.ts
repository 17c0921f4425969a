/** What clients get by paying an invoice that is still open, because the bank has refused the charge. */
import { hasEnded } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { db } from '../../store/store'
import type { CardInvoice, CardSubscription } from '../../store/serverTables'
import { now } from '../../time/clock'
import {
  clientOf,
  endSubscription,
  mailLatePayment,
  openCardInvoice,
  periodIfPaidNow,
  restoreSubscription,
  settleRenewal,
  type ContinuedPeriod,
} from '../payments'
import { giveLateVouchers } from '../vouchers'
import { remainingDiscount } from './nextPayment'
import { cancelEarlyArchiving, givePaidContent, storePlanUse, unarchiveClient } from './paidContent'
import { afterFirstPayment } from './startSubscription'

/**
 * What the client gets by paying the open invoice of a subscription now:
 * - start: the plan begins, because this is its first payment. Its period begins now or, if the trainer has not started
 *   the service yet, with the service.
 * - continuation: the plan goes on, because the client pays a refused renewal in time.
 * - return: the plan has ended, but days of its unpaid period are left. It becomes the client's plan again.
 * - vouchers: the plan has ended, and no days are left. The client only gets the vouchers of the unpaid period.
 *
 * An archived client also gets access again. An archiving that the team has planned is canceled by the first payment,
 * and by other payments if it would cut the period that the client pays.
 */
type PaymentResult =
  | { brings: 'start' | 'vouchers'; period?: undefined }
  | { brings: 'continuation' | 'return'; period: ContinuedPeriod }

/** Returns what the payment of the open invoice would bring now. Pages show this before the client pays. */
export function resultOfPayment(client: Client, subscription: CardSubscription): PaymentResult {
  const { subscriptionData } = client
  const isCurrent = subscriptionData.stripeSubscription === subscription._id
  if (isCurrent && subscriptionData.status === 'incomplete') return { brings: 'start' }
  const period = periodIfPaidNow(client, subscription)
  if (!period) return { brings: 'vouchers' }
  return { brings: isCurrent && !hasEnded(subscriptionData) ? 'continuation' : 'return', period }
}

/** Updates the subscription after the client has paid an open invoice, by card or in another way. */
export function afterPayment(invoice: CardInvoice) {
  const { subscription: id } = invoice
  const client = clientOf(invoice)
  if (!id || !client || openCardInvoice(id)) return
  const subscription = db.CardSubscriptions.findOne(id)!
  const { begun, packsOf, months, paidMonths = months, zone } = subscription
  const { plan = begun ?? subscription.plan } = invoice
  const { brings, period } = resultOfPayment(client, subscription)
  if (brings === 'start') return afterFirstPayment(client._id, id, db.SubscriptionPlans.findOne(plan)!)
  if (brings === 'continuation') settleRenewal(id, period)
  if (brings === 'return') {
    const { stripeSubscription, status } = client.subscriptionData
    // The client has chosen another plan since, but has not paid for it.
    if (stripeSubscription !== id && status === 'incomplete')
      endSubscription(client, 'incomplete_expired', now())
    restoreSubscription(client, subscription, period, remainingDiscount(subscription))
  }
  if (brings === 'vouchers') {
    const terms = { months: paidMonths, isFirst: packsOf !== plan, invoice: invoice._id }
    giveLateVouchers(client._id, db.SubscriptionPlans.findOne(plan)!, terms)
    storePlanUse(client._id, 'paidPlans', plan)
  }
  unarchiveClient(client._id)
  if (period) {
    cancelEarlyArchiving(client._id, period.until)
    givePaidContent(client._id, id, plan)
  }
  // The trainer only gets a mail if the plan had ended.
  if (brings !== 'continuation') mailLatePayment(invoice._id, period && { ...period, zone })
}
