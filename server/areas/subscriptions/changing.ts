import { cutsShort } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { hasSubscription, isPlanOf } from '@/both/subscribeRules'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { cardSubscription, endOfNext, refuseDearer } from '../payments'
import { tellPlanNews } from '../clients'
import { refuseEndedPack } from '../vouchers'
import { beginPlan, changeData, endSubscription, hasNeverPaid, unarchiveClient } from './billing'
import { comesAtOnce, discountOnwards, nextPayment, paidPlanOf } from './nextPayment'
import { accountOf, planFor, priceOf, soldAs, startSubscription } from './starting'
import type { CardSubscription } from '../../store/serverTables'

/**
 * Throws if clients want to renew a plan although the trainer has planned to archive them before the next period ends:
 * they would pay for a period that is cut short. If the trainer renews the plan, the archiving is cancelled instead.
 * The message does not mention the archiving, because clients must not learn of it.
 */
export function checkRenewable(
  { _id, subscriptionData }: Client,
  held: CardSubscription,
  isOwnDeed: boolean,
) {
  const { archived, archivedAt, cancel_at_period_end: isEnding } = subscriptionData
  if (!isEnding || archived || !archivedAt || !cutsShort(archivedAt, endOfNext(held))) return
  if (isOwnDeed)
    refuse('notRenewable', 'Este plan ya no se puede renovar. Escribe a tu entrenador si quieres seguir.')
  changeData(_id, { archivedAt: undefined })
}

/**
 * Changes a client's plan. The present period stays as it was paid. The next payment is the first one for the new plan,
 * and also brings its vouchers. `comesAtOnce` decides whether the client gets everything else of the new plan now, or
 * with that payment. `shown` is the next payment that the page showed, in cents: a higher one is refused. Call it
 * inside a transaction.
 */
export function changePlan(client: Client, planId: string, isOwnChange: boolean, shown?: number) {
  const { _id: clientId, subscriptionData } = client
  const plan = planFor(client, planId)
  const { stripeSubscription, status } = subscriptionData
  const held = cardSubscription(accountOf(client), stripeSubscription)
  const next = nextPayment(client, held, plan)
  refuseDearer(next.cents, shown)
  if (hasNeverPaid(subscriptionData)) {
    endSubscription(client, 'incomplete_expired', now())
    startSubscription({ clientId, planId, card: held.card, coupon: next.coupon?.id })
    return
  }
  if (!hasSubscription(subscriptionData, now()))
    refuse('subscriptionEnded', 'Esta suscripción ya ha terminado.')
  if (isPlanOf(subscriptionData, plan)) refuse('samePlan', 'Este ya es el plan actual.')
  refuseEndedPack(plan, client)
  checkRenewable(client, held, isOwnChange)
  const isAtOnce = comesAtOnce(client, held, plan, isOwnChange)
  const discount = discountOnwards(held, plan.currency)
  db.CardSubscriptions.change(held._id, draft => {
    Object.assign(draft, {
      ...{ discount, next: undefined },
      ...priceOf(plan),
      since: held.paidUntil,
      endsThen: false,
    })
  })
  changeData(clientId, {
    ...soldAs(plan),
    waitingForOfferedPlan: false,
    ...{ cancel_at_period_end: false, canceled_at: undefined, canceledBy: undefined },
  })
  tellPlanNews(clientId, 'changed', isOwnChange)
  if (status === 'active') unarchiveClient(clientId)
  if (held.begun === planId || !isAtOnce) return
  if (isOwnChange && planId !== paidPlanOf(held))
    db.CardSubscriptions.change(held._id, draft => (draft.broughtBesides = planId))
  // The automation `initiatePlan` starts the service, which only trainers may do. So it is skipped if the client
  // changes the plan.
  beginPlan(clientId, held._id, planId, isOwnChange ? ['initiatePlan'] : [])
}
