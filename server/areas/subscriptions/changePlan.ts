import {
  endsPeriodEarly,
  hasNeverPaid,
  hasSubscription,
  isCanceled,
  isChargedBefore,
} from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { isPlanOf } from '@/both/subscribeRules'
import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import {
  amountInText,
  cardSubscription,
  changeTerms,
  endOfNextPeriod,
  endSubscription,
  moveDiscount,
  refuseHigherPrice,
} from '../payments'
import { tellPlanNews } from '../clients'
import { refuseEndedVoucher } from '../vouchers'
import { getsContentAtOnce, remainingDiscount, nextPayment, paidPlanOf } from './nextPayment'
import { cancelPlannedArchiving, runPlanAutomations, unarchiveClient } from './paidContent'
import { planFor, priceOf, planFieldsOfClient, startSubscription } from './startSubscription'
import type { CardSubscription } from '../../store/serverTables'

/**
 * Checks whether a plan can be renewed. `subscription` has the terms of the next period. `paysForLonger`: the plan was
 * not canceled, but the next payment will be for a longer period than before. Clients cannot renew it in two cases:
 * - The client is archived, and the present period was refunded. The client would be active again without a payment.
 * - The trainer has planned to archive the client before the next period ends. The client would pay for a period that
 *   is cut short. The error does not mention the archiving, because clients must not learn of it. If the trainer renews
 *   the plan, the archiving is canceled.
 */
export function checkRenewable(
  { _id, subscriptionData }: Client,
  subscription: CardSubscription,
  isByClient: boolean,
  paysForLonger = false,
) {
  const { archived, archivedAt, cancel_at_period_end: isEnding } = subscriptionData
  const isCutShort =
    (isEnding || paysForLonger) &&
    !archived &&
    archivedAt &&
    endsPeriodEarly(archivedAt, endOfNextPeriod(subscription))
  if (isByClient && (isCutShort || (archived && subscription.isPaidBack))) refuse('notRenewable')
  if (isCutShort) cancelPlannedArchiving(_id)
}

/**
 * Changes a client's plan. The period that is already paid does not change. The next payment is the first payment for
 * the new plan, and includes its vouchers. The other content of the new plan comes now or with the next payment (see
 * `getsContentAtOnce`). `shown`: the next payment that the page has shown, in cents. Throws if the payment would be
 * higher. Call it inside a transaction.
 */
export function changePlan(client: Client, planId: string, isByClient: boolean, shown?: number) {
  const { _id: clientId, subscriptionData } = client
  const plan = planFor(client, planId)
  const subscription = cardSubscription(client)
  const next = nextPayment(client, subscription, plan)
  refuseHigherPrice(next.cents, shown)
  // If the client has canceled an unpaid plan, the trainer must not charge the same card for another plan.
  if (hasNeverPaid(subscriptionData) && !isCanceled(subscriptionData)) {
    endSubscription(client, 'incomplete_expired', now())
    startSubscription({ clientId, planId, card: subscription.card, coupon: next.coupon?.id })
    return
  }
  if (!hasSubscription(subscriptionData, now())) refuse('subscriptionEnded')
  if (isPlanOf(subscriptionData, plan)) refuse('samePlan')
  refuseEndedVoucher(plan, client)
  const terms = { ...priceOf(plan), since: subscription.paidUntil }
  const { archivedAt } = subscriptionData
  // `nextChargeAt` names no payment while a refused renewal is unpaid, or before the service starts.
  const paysForLonger =
    terms.months > subscription.months && !!archivedAt && isChargedBefore(archivedAt, subscription.paidUntil)
  checkRenewable(client, { ...subscription, ...terms }, isByClient, paysForLonger)
  const isAtOnce = getsContentAtOnce(client, subscription, plan, isByClient)
  const discount = moveDiscount(remainingDiscount(subscription, plan.currency), subscription)
  const planFields = { ...planFieldsOfClient(plan), waitingForOfferedPlan: false }
  changeTerms(subscription._id, { ...terms, discount }, planFields)
  tellPlanNews(clientId, 'changed', isByClient, amountInText(next.cents, next.currency))
  if (subscriptionData.status === 'active') unarchiveClient(clientId)
  if (subscription.begun === planId || !isAtOnce) return
  if (isByClient && planId !== paidPlanOf(subscription))
    db.CardSubscriptions.change(subscription._id, draft => (draft.broughtBesides = planId))
  runPlanAutomations(clientId, subscription._id, planId, isByClient ? 'client' : 'trainer')
}
