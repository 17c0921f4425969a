import { renderLayoutH, renderPage, type Screens } from '@/frame/render'

const shop = renderLayoutH(() => import('./upgradeShop.vue'))

export const shopScreens = {
  upgradeShop: shop,
  viewAddons: shop,
  viewPlans: renderLayoutH(() => import('./viewPlans.vue')),
  viewPurchasedAddons: renderLayoutH(() => import('./viewPurchasedAddons.vue')),
  checkoutPay: renderPage(() => import('./Billing.vue')),
  checkoutPayAddon: renderPage(() => import('./billingAddon.vue')),
} satisfies Screens
