import { cutsShort } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { holdsPlan, isPlanOf } from '@/both/takingPlan'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { cardSubscription, endOfNext, refuseDearer } from '../payments'
import { tellPlanNews } from '../clients'
import { refuseEndedPack } from '../vouchers'
import { beginPlan, changeData, endSubscription, hasNeverPaid, readmit } from './billing'
import { comesAtOnce, discountOnwards, nextPayment, paidPlanOf } from './nextPayment'
import { accountOf, planFor, priceOf, soldAs, startSubscription } from './starting'
import type { CardSubscription } from '../../store/serverTables'

/**
 * Nobody takes a cancellation back to pay for a period that the team will cut short. The team itself decides anew; clients do
 * not read what it has planned.
 */
export function keepOpen({ _id, subscriptionData }: Client, held: CardSubscription, isOwnDeed: boolean) {
  const { archived, archivedAt, cancel_at_period_end: isEnding } = subscriptionData
  if (!isEnding || archived || !archivedAt || !cutsShort(archivedAt, endOfNext(held))) return
  if (isOwnDeed)
    refuse('notRenewable', 'Este plan ya no se puede renovar. Escribe a tu entrenador si quieres seguir.')
  changeData(_id, { archivedAt: undefined })
}

/**
 * What is paid for already stays and still comes: the new plan is charged from the next payment on, which brings its
 * packs. All else comes at once where the present period is paid; clients who change by themselves wait for what it does
 * not cover. `shown` is the next payment as it was on show.
 * Belongs into a transaction.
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
  if (!holdsPlan(subscriptionData, now())) refuse('subscriptionEnded', 'Esta suscripción ya ha terminado.')
  if (isPlanOf(subscriptionData, plan)) refuse('samePlan', 'Este ya es el plan actual.')
  refuseEndedPack(plan, client)
  keepOpen(client, held, isOwnChange)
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
  if (status === 'active') readmit(clientId)
  if (held.begun === planId || !isAtOnce) return
  if (isOwnChange && planId !== paidPlanOf(held))
    db.CardSubscriptions.change(held._id, draft => (draft.broughtBesides = planId))
  // When a service begins is for the trainer to say.
  beginPlan(clientId, held._id, planId, isOwnChange ? ['initiatePlan'] : [])
}
