import { renderLayoutH, type Screens } from '@/core/routing/render'

export const subscriptionScreens: Screens = {
  manageSubscriptionByClient: renderLayoutH(() => import('./manageSubscriptionByClient.vue')),
  changeSubscribe: renderLayoutH(() => import('./changetoOtherSub.vue')),
}
