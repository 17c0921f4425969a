import { watch } from 'vue'
import { router, type RouteName } from '@/core/routing'
import { loginSub } from '@/core/signUpKeys'
import { business, client } from '@/core/whoAmI'

const pathOf = (name: RouteName, subdomain: string, query: Record<string, string>) =>
  router.resolve({ name, params: { subdomain }, query }).fullPath

const nextPayment = () => {
  const subdomain = business.value?.personalData?.subdomain
  if (!client.value || !subdomain) return undefined
  const { subscriptionData, personalData } = client.value
  const { email = '', name, surname = '' } = personalData
  if (subscriptionData.pendingInvitation) return pathOf('checkout', subdomain, { email, name, surname })
  return loginSub.value && pathOf('changeSubscribe', subdomain, { product: loginSub.value })
}

/** Whoever has a payment or an invitation to settle is led there first. */
export const followPendingPayments = () =>
  watch(
    nextPayment,
    path => {
      if (!path) return
      loginSub.clear()
      void router.push(path)
    },
    { immediate: true },
  )
