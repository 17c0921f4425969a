import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import type { CardDiscount } from '../../store/serverTables'
import { db } from '../../store/store'
import { daysFromNow, now } from '../../time/clock'
import {
  accountOfTeam,
  endOfNextPeriod,
  insertSubscription,
  setPeriodEnd,
  takeCardPayment,
} from '../payments'
import { planFieldsOfClient, priceOf, zoneOfTeam } from './startSubscription'

const UNPAID = ['past_due', 'issue', 'incomplete']
const RENEWED = ['active', 'trialing', ...UNPAID]

/**
 * Creates the subscription that a client's data describes: running, unpaid or ended. For sample data, and for data of
 * older versions.
 */
export function createMissingSubscription(client: Client, plan: Plan, discount?: CardDiscount) {
  const { _id, createdAt, subscriptionData } = client
  const { stripeCustomer: customer, status, current_period_end, cancel_at_period_end } = subscriptionData
  const paidUntil = current_period_end ?? daysFromNow(30)
  const account = accountOfTeam(subscriptionData.professionalId)!
  const common = { ...priceOf(plan), account, customer: customer!, next: undefined }
  const isUnpaid = UNPAID.includes(status!)
  const card = isUnpaid ? 'failed' : 'succeeded'
  const startedFields = status !== 'incomplete' && { begun: plan._id, packsOf: plan._id }
  const zone = zoneOfTeam(client)
  const stripeSubscription = insertSubscription({
    ...common,
    ...startedFields,
    card,
    paidUntil,
    zone,
    endsThen: !!cancel_at_period_end,
    ...(discount && { discount: { ...discount, isCounted: true } }),
  })
  const [first] = db.CardInvoices.find({ customer: customer! }, { sort: { createdAt: 1 }, limit: 1 })
  const start_date = first?.createdAt ?? createdAt
  const formerPlans = {
    ...(first && { paidPlans: [plan._id] }),
    ...(plan.trialPeriod && { triedPlans: [plan._id] }),
  }
  const purchase = { ...planFieldsOfClient(plan), ...formerPlans, stripeSubscription, start_date }
  db.Clients.change(_id, draft => void Object.assign(draft.subscriptionData, purchase))
  if (isUnpaid) {
    const description = status === 'incomplete' ? 'Subscription creation' : 'Subscription update'
    const { amount, currency } = common
    const at = daysFromNow(-1)
    takeCardPayment({
      account,
      customer: customer!,
      subscription: stripeSubscription,
      amount,
      currency,
      outcome: card,
      description,
      at,
      product: plan,
      plan: plan._id,
    })
  }
  // Subscriptions that have already ended stay as they are. All others continue.
  const isOver = cancel_at_period_end && paidUntil <= now()
  if (!RENEWED.includes(status!) || isOver) return
  // If the paid period is over, continues with the current period. The payments in between are not written.
  const isAhead = paidUntil > now()
  const { months } = common
  setPeriodEnd(
    stripeSubscription,
    isAhead ? paidUntil : endOfNextPeriod({ since: paidUntil, months, paidUntil: now(), zone }),
  )
}
