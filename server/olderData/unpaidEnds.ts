import { db } from '../store/store'

const NOT_PAID: readonly (string | undefined)[] = ['incomplete', 'incomplete_expired']

/**
 * Plans that have ended unpaid go on once they are paid. Who has paid for another one since, or is a guest, could pay them for
 * nothing; and what they used to renew was forgotten: their packs begin anew.
 */
export function settleUnpaidEnds() {
  for (const { _id, customer, subscription, plan } of db.CardInvoices.find({ status: 'open' })) {
    const client = db.Clients.findOne({ 'subscriptionData.stripeCustomer': customer })
    if (!client || !subscription) continue
    const { stripeSubscription, status } = client.subscriptionData
    const isReplaced = stripeSubscription !== subscription && !NOT_PAID.includes(status)
    if (isReplaced) db.CardInvoices.change(_id, invoice => (invoice.status = 'void'))
    const { automations = [] } = db.SubscriptionPlans.findOne(plan ?? '') ?? {}
    const isRenewed = automations.some(pack => pack.type === 'sessionsBonus' && pack.renew)
    if (!isReplaced && status === 'canceled' && isRenewed)
      db.CardSubscriptions.change(subscription, draft => delete draft.packsOf)
  }
}
