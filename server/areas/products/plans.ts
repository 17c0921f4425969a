import { randomId } from '@/both/ids'
import { currencyOf } from '@/both/receiptSums'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { forTeam, ownerOnly } from '../../rights/rights'
import { db } from '../../store/store'
import { editedContent, newContent, sellerOf, taxOf } from './content'
import { changeOffers } from './offeredPlans'

export const methods = defineMethods({
  addSubscriptionPlan(caller, { firstMonthExtra, taxStripeId, ...plan }) {
    const owner = ownerOnly(caller)
    const _id = db.SubscriptionPlans.insert({
      _id: caller.newId(),
      ...newContent(caller, plan, 'SUBPLAN'),
      ...(firstMonthExtra && firstMonthExtra > plan.price && { firstMonthExtra }),
      ...taxOf(sellerOf(caller), taxStripeId),
      currency: currencyOf(owner),
      owner: owner._id,
      removed: false,
      stripePlan: `plan_${randomId()}`,
      stripeProduct: `prod_${randomId()}`,
    })
    return db.SubscriptionPlans.findOne(_id)!
  },
  updateSubscriptionPlan(caller, { _id, ...content }, start) {
    const plan = db.SubscriptionPlans.findOne({ _id, owner: ownerOnly(caller)._id, removed: false })
    if (!plan) return refuse('notFound')
    const edited = editedContent(caller, plan, content, start, 'SUBPLAN')
    db.SubscriptionPlans.change(_id, draft => Object.assign(draft, edited))
    return db.SubscriptionPlans.findOne(_id)!
  },
  updateRemovedPlanField(caller, planId) {
    const { _id: owner } = ownerOnly(caller)
    if (!db.SubscriptionPlans.findOne({ _id: planId, owner })) return
    db.SubscriptionPlans.change(planId, plan => Object.assign(plan, { removed: true, updatedAt: now() }))
    const areWaiting = {
      'subscriptionData.professionalId': owner,
      'subscriptionData.waitingForOfferedPlan': true,
      'subscriptionData.offeredPlans.plan': planId,
    }
    for (const { _id } of db.Clients.find(areWaiting))
      changeOffers(_id, offered => offered.filter(({ plan }) => plan !== planId))
  },
})

const activePlans = (caller: Caller) =>
  forTeam(caller, owner => ({ SubscriptionPlans: db.SubscriptionPlans.find({ owner, removed: false }) }))

export const publications = definePublications({
  allActiveSubscriptionPlansForProfessional: activePlans,
  allActiveSubscriptionPlansForCollaborator: activePlans,
})
