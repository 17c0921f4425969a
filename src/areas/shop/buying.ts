import type { Addon, Plan } from '@/both/contract/products'
import { subscribeRoute } from '@/both/subscribeRules'
import { go } from '@/core/routing'
import { business, client } from '@/core/whoAmI'

const params = () => ({ subdomain: business.value?.personalData?.subdomain ?? '' })

/** Opens the payment page, or the page to change the plan if the client already has one. */
export const takePlan = ({ _id }: Plan) =>
  go(subscribeRoute(client.value!.subscriptionData), params(), { product: _id })

export const buyAddon = ({ _id }: Addon) => go('checkoutPayAddon', params(), { addon: _id })
