import { defineAsyncComponent } from 'vue'

export { notCancelAtPeriodEnd } from './changeSubscription'
export { getSubscriptionLabelNew, planName, subscriptionLabels, type SubscriptionLabel } from './labels'
export { useHasOfferedPlans } from './useHasOfferedPlans'
export { endDateOf, statusHelper } from './states'
/** The client's subscription, and the actions for it. */
export const ManageSubscription = defineAsyncComponent(() => import('./ManageSubscription.vue'))
