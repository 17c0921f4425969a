import { renderLayoutH, type Screens } from '@/core/routing/render'

export const subscriptionScreens = {
  manageSubscriptionByClient: renderLayoutH(() => import('./manageSubscriptionByClient.vue')),
  changeSubscribe: renderLayoutH(() => import('./changetoOtherSub.vue')),
} satisfies Screens
