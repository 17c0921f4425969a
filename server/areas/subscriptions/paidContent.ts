/** Gives clients what they have paid for: access, the automations of their plan, and its vouchers. */
import { endsPeriodEarly } from '@/both/clientSubscription'
import type { AutomationType } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { now } from '../../time/clock'
import type { CardSubscription } from '../../store/serverTables'
import { db } from '../../store/store'
import { announceReturn, announceStay, endFormerLimit, givePlanLimit, runAutomations } from '../clients'
import { givePlanVouchers, hadFirstMonth, renewPlanVouchers, startPlanVouchers } from '../vouchers'

/**
 * Gives a client everything that a payment for a plan includes: vouchers with every payment and, with the first
 * payment, also the automations of the plan.
 */
export function givePaidContent(clientId: string, id: string, planId: string, at = now()) {
  const { begun, packsOf, since, paidSince = since } = db.CardSubscriptions.findOne(id)!
  if (begun !== planId) runPlanAutomations(clientId, id, planId)
  else endFormerLimit(clientId, db.SubscriptionPlans.findOne(planId)!)
  if (packsOf !== planId) {
    db.CardSubscriptions.change(id, draft => {
      draft.packsOf = planId
      if (draft.plan === planId) delete draft.next
    })
    givePlanVouchers(clientId, db.SubscriptionPlans.findOne(planId)!)
  }
  storePlanUse(clientId, 'paidPlans', planId)
  const { planActive } = db.Clients.findOne(clientId)!.subscriptionData
  if (planActive !== false) givePaidVouchers(clientId, paidSince, at)
}

/** Starts the validity of vouchers that were given before the service started, and gives the vouchers that are due. */
export function givePaidVouchers(clientId: string, since: Date, at = since) {
  startPlanVouchers(clientId, since, at)
  renewPlanVouchers(clientId, at)
}

/**
 * Stores that the client has had the trial (`triedPlans`) or the first payment (`paidPlans`) of a plan. The first
 * payment can have a special price. Each client gets the trial and the special price only once for each plan.
 */
export const storePlanUse = (clientId: string, which: 'triedPlans' | 'paidPlans', planId: string) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData[which] = [...new Set([...(subscriptionData[which] ?? []), planId])]
  })

/** Automations that are skipped when a client returns to a plan (see `isReturnTo`). */
const SKIPPED_ON_RETURN: AutomationType[] = ['iniChat', 'autoForm', 'workoutProgram', 'groupNutrition']

/** Returns the plans whose automations have run during this subscription. */
const begunPlansOf = ({ begun, hadPlans = begun ? [begun] : [] }: CardSubscription) => hadPlans

/** Whether the client returns to a plan, and does not get its messages, forms, programs and nutrition plans again. */
export const isReturnTo = (plan: Plan, client: Client, subscription: CardSubscription) =>
  begunPlansOf(subscription).includes(plan._id) || hadFirstMonth(client, plan)

/**
 * Gives a client the content of a plan, except its vouchers: `givePaidContent` gives them with each payment.
 * `changedBy`: who has changed the client's plan to this one. Undefined after a purchase or payment.
 */
export function runPlanAutomations(
  clientId: string,
  id: string,
  planId: string,
  changedBy?: 'client' | 'trainer',
) {
  const plan = db.SubscriptionPlans.findOne(planId)!
  const subscription = db.CardSubscriptions.findOne(id)!
  const isReturning = isReturnTo(plan, db.Clients.findOne(clientId)!, subscription)
  db.CardSubscriptions.change(id, draft => {
    draft.begun = planId
    draft.hadPlans = [...new Set([...begunPlansOf(subscription), planId])]
  })
  const former = db.SubscriptionPlans.findOne(subscription.begun ?? '')
  const hadNutrition = former?.automations.some(({ type }) => type === 'groupNutrition')
  const skippedTypes = ['sessionsBonus', 'limitChat', ...(isReturning ? SKIPPED_ON_RETURN : [])]
  // This automation starts the service, which only trainers may do.
  if (changedBy === 'client') skippedTypes.push('initiatePlan')
  runAutomations(
    clientId,
    plan.automations.filter(({ type }) => !skippedTypes.includes(type)),
    { productId: planId, bought: hadNutrition ? undefined : 'subscription' },
  )
  givePlanLimit(clientId, plan, changedBy ? 'change' : subscription.begun ? 'payment' : 'purchase')
}

/** Cancels an archiving that the team has planned for a later day, if any, and tells the owner. */
export function cancelPlannedArchiving(clientId: string) {
  const client = db.Clients.findOne(clientId)!
  if (!client.subscriptionData.archivedAt) return
  db.Clients.change(clientId, ({ subscriptionData }) => void delete subscriptionData.archivedAt)
  announceStay(client)
}

/**
 * Restores an archived client, and tells the trainer. Call it only if the client has paid for something. Does not
 * cancel an archiving that is planned for a later day.
 */
export function unarchiveClient(clientId: string) {
  const client = db.Clients.findOne(clientId)!
  if (!client.subscriptionData.archived) return
  db.Clients.change(clientId, ({ subscriptionData }) => {
    delete subscriptionData.archived
    delete subscriptionData.archivedAt
  })
  announceReturn(client)
}

/** Cancels a planned archiving that would end the period early that the client has just paid. */
export function cancelEarlyArchiving(clientId: string, paidUntil: Date) {
  const { archivedAt } = db.Clients.findOne(clientId)!.subscriptionData
  if (archivedAt && endsPeriodEarly(archivedAt, paidUntil)) cancelPlannedArchiving(clientId)
}
