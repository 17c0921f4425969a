import { willRenew } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { isSame } from '@/both/edits'
import { db, type ChangeOf } from '../../store/store'
import { endOf, zoneOfClient } from './expiry'
import { voucherOffersFor } from './planVouchers'

/**
 * Returns the vouchers that the client gets with the next payment, if it is the first payment for a plan: after a
 * trial, or after a change of the plan.
 */
function vouchersOfNextPayment(client: Client): SessionVoucher[] | undefined {
  const { planActive, stripeSubscription, current_period_end: comesAt } = client.subscriptionData
  const subscription = db.CardSubscriptions.findOne(stripeSubscription ?? '')
  if (!subscription || !willRenew(client.subscriptionData) || planActive === false || !comesAt)
    return undefined
  const { plan: planId, packsOf } = subscription
  const plan = packsOf === planId ? undefined : db.SubscriptionPlans.findOne(planId)
  const offers = plan && voucherOffersFor(client, plan)
  return offers?.map(({ renew, ...content }, index) => ({
    ...content,
    id: index ? `${planId} ${index}` : planId,
    generatedBy: 'SUBPLAN',
    sessionVoucherId: planId,
    comesAt,
    ...(renew ? { renew } : endOf(content, zoneOfClient(client), comesAt)),
  }))
}

type PlanChange = ChangeOf<'Clients' | 'CardSubscriptions' | 'SubscriptionPlans'>

const affectedClients = ({ collection, after }: PlanChange): readonly Client[] => {
  if (!after) return []
  if (collection === 'Clients') return [after]
  if (collection === 'CardSubscriptions')
    return db.Clients.find({ 'subscriptionData.stripeSubscription': after._id })
  const { _id, owner } = after
  return db.Clients.find({ 'subscriptionData.professionalId': owner, 'subscriptionData.plan_id': _id })
}

/**
 * Updates the client's `nextPacks`: the vouchers that the client will get with the next payment. With these vouchers,
 * the client can already book sessions that take place after the payment.
 */
export function storeNextVouchers(clientId: string) {
  const client = db.Clients.findOne(clientId)!
  const nextPacks = vouchersOfNextPayment(client)
  if (isSame(client.subscriptionData.nextPacks, nextPacks)) return
  db.Clients.change(clientId, ({ subscriptionData }) => void Object.assign(subscriptionData, { nextPacks }))
}

/** Updates `nextPacks` whenever a subscription or a plan has changed. */
export const updateNextPlanVouchers = (changes: readonly PlanChange[]) =>
  new Set(changes.flatMap(affectedClients).map(({ _id }) => _id)).forEach(storeNextVouchers)
