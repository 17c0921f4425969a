import { hasEnded, hasNeverPaid, hasSubscription, isUnpaid, isVoidable } from '@/both/clientSubscription'
import { isCurrentPlan } from '@/both/subscribeRules'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { managedClient, ownClient, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { cancelPlan, offerPlan, clearOutdatedArchivings, tellPlanNews } from '../clients'
import {
  accountOfTeam,
  cardSubscription,
  endSubscription,
  invoicePageUrl,
  refuseHigherPrice,
  removeSubscription,
  resumeRenewal,
  voidOpenInvoices,
} from '../payments'
import { changeOffers, countCoupon } from '../products'
import { refuseEndedVoucher } from '../vouchers'
import { changePlan, checkRenewable } from './changePlan'
import { statusOfPayment } from './invoices'
import { getsContentAtOnce, remainingDiscount, nextPayment } from './nextPayment'
import { afterPayment } from './latePayment'
import { isReturnTo, unarchiveClient } from './paidContent'
import { planFor } from './startSubscription'
import { describeOpenInvoice } from './describeOpenInvoice'

export const methods = defineMethods({
  validSubscriptionPlansToCLient(caller, { clientId, productId }) {
    const { subscriptionData } = ownClient(caller, clientId)
    const { professionalId: owner } = subscriptionData
    const plan = db.SubscriptionPlans.findOne({ _id: productId, owner, removed: false })
    return !!plan && !isCurrentPlan(subscriptionData, plan, now())
  },
  stripeCancelSubscription(caller, stripeSubscription, _account, _canceller, ifUnpaid) {
    const client = visibleSubscriber(caller, stripeSubscription)
    // The subscription may have ended since the page was opened.
    const isOver = hasEnded(client.subscriptionData)
    if (hasNeverPaid(client.subscriptionData)) {
      // There is no paid period, so the subscription ends immediately.
      if (!isOver) endSubscription(client, 'incomplete_expired', now(), caller.role === 'client')
      return
    }
    if (ifUnpaid) refuse('planPaid')
    if (isOver) refuse('subscriptionEnded')
    cancelPlan(client, caller)
  },
  returnNextPayment(caller, clientId, planId) {
    const client = ownClient(caller, clientId)
    const subscription = cardSubscription(client)
    const plan = planId ? planFor(client, planId) : undefined
    const { cents, currency, lostCoupon } = nextPayment(client, subscription, plan)
    const isAtOnce = !!plan && getsContentAtOnce(client, subscription, plan, caller.role === 'client')
    const isReturn = !!plan && isReturnTo(plan, client, subscription)
    return { cents, currency, lostCoupon, isAtOnce, isReturn }
  },
  stripeReactivateSubscription(caller, stripeSubscription, _account, shown) {
    const client = visibleSubscriber(caller, stripeSubscription)
    const subscription = cardSubscription(client)
    if (!hasSubscription(client.subscriptionData, now())) refuse('subscriptionEnded')
    checkRenewable(client, subscription, caller.role === 'client')
    refuseHigherPrice(nextPayment(client, subscription).cents, shown)
    resumeRenewal(subscription._id, remainingDiscount(subscription))
    if (client.subscriptionData.status === 'active') unarchiveClient(client._id)
    if (client.subscriptionData.cancel_at_period_end)
      tellPlanNews(client._id, 'goesOn', caller.role === 'client')
  },
  stripeChangeToOtherSub(caller, clientId, _subscription, planId, shown) {
    changePlan(ownClient(caller, clientId), planId, caller.role === 'client', shown)
  },
  stripeChangeToGuest(caller, clientId) {
    const client = managedClient(caller, clientId)
    const { subscriptionData } = client
    const { stripeCustomer: customer } = subscriptionData
    // Cancels an archiving that was planned for the end of the plan, because a guest has no plan.
    clearOutdatedArchivings(clientId)
    if (customer) voidOpenInvoices({ customer })
    if (subscriptionData.stripeSubscription) endSubscription(client, 'canceled', now())
    if (hasSubscription(subscriptionData, now())) tellPlanNews(clientId, 'ends', false)
    removeSubscription(clientId)
  },
  sendPlanToActiveGuest(caller, clientId, planId) {
    const client = managedClient(caller, clientId)
    const plan = planFor(client, planId)
    refuseEndedVoucher(plan, client)
    const { offeredPlans = [] } = client.subscriptionData
    const others = offeredPlans.filter(offer => offer.plan !== planId)
    const offer = { offeredPlans: [...others, { plan: planId }], waitingForOfferedPlan: true }
    db.Clients.change(clientId, draft => void Object.assign(draft.subscriptionData, offer))
    return offerPlan(client, plan.name)
  },
  updateOfferedPlans(caller, planOrOffers, clientId) {
    const { _id } = managedClient(caller, clientId)
    changeOffers(_id, offered => {
      // Pages of older versions of the application send a list of the remaining offers, not the plan to remove.
      if (typeof planOrOffers === 'object') {
        const remaining = new Set(
          planOrOffers.map(({ plan }) => offered.findIndex(offer => offer.plan === plan)),
        )
        return offered.filter((_, index) => remaining.has(index))
      }
      const lastIndex = offered.findLastIndex(({ plan }) => plan === planOrOffers)
      return offered.filter((_, index) => index !== lastIndex)
    })
  },
  returnHostedInvoiceUrl(caller, customer) {
    const client = db.Clients.findOne({
      $and: [visibleClients(caller), { 'subscriptionData.stripeCustomer': customer }],
    })
    const account = client && accountOfTeam(client.subscriptionData.professionalId)
    if (!account) return { data: [] }
    const invoices = db.CardInvoices.find({ account, customer }, { sort: { createdAt: -1 }, limit: 100 })
    const openFirst = invoices.toSorted((one, other) => +(other.status === 'open') - +(one.status === 'open'))
    const data = openFirst.slice(0, 10).map(invoice => ({
      hosted_invoice_url: invoicePageUrl(invoice._id),
      payment_intent: invoice._id,
      ...(invoice.status === 'open' && { brings: describeOpenInvoice(invoice) }),
    }))
    return { data }
  },
  voidOpenInvoices(caller, clientId, continues) {
    const { subscriptionData } = managedClient(caller, clientId)
    const { stripeCustomer: customer, stripeSubscription } = subscriptionData
    if (!isVoidable(subscriptionData)) refuse('planRuns')
    if (continues && hasEnded(subscriptionData)) refuse('subscriptionEnded')
    const voided = customer ? voidOpenInvoices({ customer }) : []
    if (!voided.length) refuse('nothingOwed')
    const renewal = voided.find(({ subscription }) => subscription === stripeSubscription)
    if (!renewal || !isUnpaid(subscriptionData)) return
    // The client has paid for the present period in another way, such as in cash.
    countCoupon(renewal.account, renewal.coupon)
    afterPayment(renewal)
  },
  returnStatusPaymentItent(caller, invoiceId) {
    const invoice = db.CardInvoices.findOne(invoiceId)
    const owned = { 'subscriptionData.stripeCustomer': invoice?.customer ?? '' }
    const client = invoice && db.Clients.findOne({ $and: [visibleClients(caller), owned] })
    return client ? statusOfPayment(invoice) : refuse('notFound')
  },
})

const OWN_PLAN = selectFields([
  ...['name', 'description', 'owner', 'price', 'currency', 'frecuency', 'removed'],
  ...['automations.type', 'automations.name'],
])

export const publications = definePublications({
  ownSubscriptionPlan({ client }) {
    const subscription = db.CardSubscriptions.findOne(client?.subscriptionData.stripeSubscription ?? '')
    return subscription
      ? { SubscriptionPlans: db.SubscriptionPlans.find({ _id: subscription.plan }, OWN_PLAN) }
      : {}
  },
})

/** Returns the client who has this subscription. Throws if the caller may not see the client. */
export const visibleSubscriber = (caller: Caller, stripeSubscription: string) =>
  db.Clients.findOne({
    $and: [visibleClients(caller), { 'subscriptionData.stripeSubscription': stripeSubscription }],
  }) ?? refuse('notFound')
