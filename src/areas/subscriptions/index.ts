import { defineAsyncComponent } from 'vue'

export { isUnpaid } from './controls'
export { notCancelAtPeriodEnd } from './deeds'
export { getSubscriptionLabelNew, planName, subscriptionLabels, type SubscriptionLabel } from './labels'
export { useOwnOffer } from './ownOffers'
export { statusHelper } from './states'
/** What a client pays, and what can be done about it. */
export const ManageSubscription = defineAsyncComponent(() => import('./ManageSubscription.vue'))
