import type { Addon, Plan } from '@/both/contract/products'
import { subscribeRoute } from '@/both/subscribeRules'
import { go } from '@/core/routing'
import { business, client } from '@/core/whoAmI'

const params = () => ({ subdomain: business.value?.personalData?.subdomain ?? '' })

/** Opens the payment page or, if the client already has a plan, the page for changing plans. */
export const openPlanCheckout = ({ _id }: Plan) =>
  go(subscribeRoute(client.value!.subscriptionData), params(), { product: _id })

export const openAddonCheckout = ({ _id }: Addon) => go('checkoutPayAddon', params(), { addon: _id })
