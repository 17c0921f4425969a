import type { Client } from '@/both/contract/clients'
import { isCoveredBy } from '@/both/planCharges'
import { holdsPlan, isPlanOf } from '@/both/takingPlan'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { cardSubscription, openCardInvoice } from '../payments'
import { tellPlanNews } from '../clients'
import { refuseEndedPack } from '../vouchers'
import { beginPlan, changeData, endSubscription, readmit } from './billing'
import { accountOf, planFor, priceOf, soldAs, startSubscription } from './starting'

/**
 * What is paid for already stays and still comes: the new plan is charged from the next payment on, which brings its
 * packs. All else comes at once where the present period is paid; clients who change by themselves wait for what it does
 * not cover.
 * Belongs into a transaction.
 */
export function changePlan(client: Client, planId: string, isOwnChange: boolean) {
  const { _id: clientId, subscriptionData } = client
  const plan = planFor(client, planId)
  const { stripeSubscription, status } = subscriptionData
  const held = cardSubscription(accountOf(client), stripeSubscription)
  // Nothing was ever paid: the new plan begins from the start.
  if (status === 'incomplete' || status === 'incomplete_expired') {
    endSubscription(client, 'incomplete_expired', now())
    startSubscription({ clientId, planId, card: held.card })
    return
  }
  if (!holdsPlan(subscriptionData, now())) refuse('subscriptionEnded', 'Esta suscripción ya ha terminado.')
  if (isPlanOf(subscriptionData, plan)) refuse('samePlan', 'Este ya es el plan actual.')
  refuseEndedPack(client, plan.automations)
  db.CardSubscriptions.change(held._id, draft => {
    const { currency } = draft.discount?.coupon ?? {}
    if (currency && currency !== plan.currency) delete draft.discount
    Object.assign(draft, {
      next: undefined,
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
  const isPaid = status === 'active' && !held.isPaidBack && !openCardInvoice(held._id)
  // Whoever changes back has paid for that plan already.
  const isCovered =
    db.CardInvoices.findOne(held.invoice ?? '')?.plan === planId || isCoveredBy(subscriptionData, plan)
  if (held.begun === planId || !isPaid || (isOwnChange && !isCovered)) return
  // When a service begins is for the trainer to say.
  beginPlan(clientId, held._id, planId, isOwnChange ? ['initiatePlan'] : [])
}
