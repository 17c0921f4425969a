import type { Addon, Plan } from '@/both/contract/products'
import { takingPlan } from '@/both/takingPlan'
import { go } from '@/core/routing'
import { business, client } from '@/core/whoAmI'

const params = () => ({ subdomain: business.value?.personalData?.subdomain ?? '' })

/** Leads a client to the payment, or whoever pays a plan already to the change. */
export const takePlan = ({ _id }: Plan) =>
  go(takingPlan(client.value!.subscriptionData), params(), { product: _id })

export const buyAddon = ({ _id }: Addon) => go('checkoutPayAddon', params(), { addon: _id })
