import type { Client } from '@/both/contract/clients'
import { db } from '../../store/store'
import type { CardInvoice, CardSubscription } from '../../store/serverTables'
import { now } from '../../time/clock'
import { laterByMonths, mailLatePayment } from '../payments'
import { giveLateVouchers } from '../vouchers'
import { changeSubscriptionData, endSubscription, movePeriod } from './billing'
import { remainingDiscount } from './nextPayment'
import { cancelEarlyArchiving, givePaidContent, storePlanUse, unarchiveClient } from './paidContent'
import { deletePlanData } from './planData'
import type { ContinuedPeriod } from './unpaidPeriod'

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
    restoreFormerPlan(client, subscription)
    continuePlan(client._id, subscription, period)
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

/**
 * After a late payment, the plan that was paid becomes the client's current plan again. If the client has chosen
 * another plan since, but has not paid for it, the other plan ends.
 */
function restoreFormerPlan(client: Client, subscription: CardSubscription) {
  const { stripeSubscription, status } = client.subscriptionData
  if (stripeSubscription === subscription._id) return
  if (status === 'incomplete') endSubscription(client, 'incomplete_expired', now())
  db.Clients.change(client._id, ({ subscriptionData }) => {
    deletePlanData(subscriptionData)
    Object.assign(subscriptionData, subscription.former)
  })
}

function continuePlan(
  clientId: string,
  subscription: CardSubscription,
  { until, isRenewed }: ContinuedPeriod,
) {
  const { _id, months, paidMonths = months, zone = 'UTC' } = subscription
  const discount = remainingDiscount(subscription)
  db.CardSubscriptions.change(_id, draft =>
    Object.assign(draft, { discount, endsThen: !isRenewed, former: undefined }),
  )
  movePeriod(clientId, _id, laterByMonths(until, -paidMonths, zone), until)
  changeSubscriptionData(clientId, {
    status: 'active',
    ended_at: undefined,
    cancel_at_period_end: !isRenewed,
    ...(isRenewed && { canceled_at: undefined }),
  })
}
