import { renderLayoutH, type Screens } from '@/frame/render'

export const subscriptionScreens = {
  manageSubscriptionByClient: renderLayoutH(() => import('./manageSubscriptionByClient.vue')),
  changeSubscribe: renderLayoutH(() => import('./changetoOtherSub.vue')),
} satisfies Screens
