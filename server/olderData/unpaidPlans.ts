import { hasNeverPaid } from '@/both/clientSubscription'
import { db } from '../store/store'

/**
 * Handles the open invoices of plans that have ended because they were not paid. If the client pays the invoice later,
 * the plan continues with its vouchers. If the client now has another plan, or is a guest, the invoice becomes void.
 */
export function settleUnpaidPlans() {
  for (const { _id, customer, subscription, plan } of db.CardInvoices.find({ status: 'open' })) {
    const client = db.Clients.findOne({ 'subscriptionData.stripeCustomer': customer })
    if (!client || !subscription) continue
    const { stripeSubscription, status } = client.subscriptionData
    const isReplaced = stripeSubscription !== subscription && !hasNeverPaid(client.subscriptionData)
    if (isReplaced) db.CardInvoices.change(_id, invoice => (invoice.status = 'void'))
    const { automations = [] } = db.SubscriptionPlans.findOne(plan ?? '') ?? {}
    const isRenewed = automations.some(automation => automation.type === 'sessionsBonus' && automation.renew)
    if (!isReplaced && status === 'canceled' && isRenewed)
      db.CardSubscriptions.change(subscription, draft => delete draft.packsOf)
  }
}
