import { watch } from 'vue'
import { router, type RouteName } from '@/core/routing'
import { business, client } from '@/core/whoAmI'

const pathOf = (name: RouteName, subdomain: string, query: Record<string, string>) =>
  router.resolve({ name, params: { subdomain }, query }).fullPath

const nextPayment = () => {
  const subdomain = business.value?.personalData?.subdomain
  if (!client.value || !subdomain) return undefined
  const { subscriptionData, personalData } = client.value
  const { email = '', name, surname = '' } = personalData
  return subscriptionData.pendingInvitation
    ? pathOf('checkout', subdomain, { email, name, surname })
    : undefined
}

/**
 * Opens the sign-up page if the trainer has invited the client, but the client has not signed up yet. The route of the
 * sign-up page is called `checkout`.
 */
export const followPendingPayments = () =>
  watch(nextPayment, path => void (path && router.push(path)), { immediate: true })
