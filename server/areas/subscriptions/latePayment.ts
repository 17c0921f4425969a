import type { Client } from '@/both/contract/clients'
import { db } from '../../store/store'
import type { CardInvoice, CardSubscription } from '../../store/serverTables'
import { now } from '../../time/clock'
import { endSubscription, mailLatePayment, restoreSubscription, type ContinuedPeriod } from '../payments'
import { giveLateVouchers } from '../vouchers'
import { remainingDiscount } from './nextPayment'
import { cancelEarlyArchiving, givePaidContent, storePlanUse, unarchiveClient } from './paidContent'

/**
 * Handles a payment that arrives after the plan has ended. If days of the unpaid period are left, the plan continues
 * for as many days. Otherwise the client only gets the vouchers of the period. The trainer gets a mail.
 */
export function payLate(
  client: Client,
  { _id: invoice, plan = '' }: CardInvoice,
  subscription: CardSubscription,
  period: ContinuedPeriod | undefined,
) {
  if (period) {
    const { stripeSubscription, status } = client.subscriptionData
    // The client has chosen another plan since, but has not paid for it.
    if (stripeSubscription !== subscription._id && status === 'incomplete')
      endSubscription(client, 'incomplete_expired', now())
    restoreSubscription(client, subscription, period, remainingDiscount(subscription))
    unarchiveClient(client._id)
    cancelEarlyArchiving(client._id, period.until)
    givePaidContent(client._id, subscription._id, plan)
  } else {
    const { months, paidMonths = months, packsOf } = subscription
    const terms = { months: paidMonths, isFirst: packsOf !== plan, invoice }
    giveLateVouchers(client._id, db.SubscriptionPlans.findOne(plan)!, terms)
    unarchiveClient(client._id)
    storePlanUse(client._id, 'paidPlans', plan)
  }
  mailLatePayment(invoice, period && { ...period, zone: subscription.zone })
}
