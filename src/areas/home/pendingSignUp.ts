import { watch } from 'vue'
import { router } from '@/core/routing'
import { business, client } from '@/core/whoAmI'

/** Returns the path of the sign-up page for an invited client who has not signed up yet. Its route is `checkout`. */
const signUpPath = () => {
  const subdomain = business.value?.personalData?.subdomain
  if (!subdomain || !client.value?.subscriptionData.pendingInvitation) return undefined
  const { email = '', name, surname = '' } = client.value.personalData
  return router.resolve({ name: 'checkout', params: { subdomain }, query: { email, name, surname } }).fullPath
}

/** Opens the sign-up page if the trainer has invited the client, but the client has not signed up yet. */
export const openPendingSignUp = () =>
  watch(signUpPath, path => void (path && router.push(path)), { immediate: true })
