import { accounts } from '@/core/connection'
import { go, goBack, router } from '@/core/routing'
import { formCompleted, payLinkOrigin } from '@/core/signUpKeys'
import { isRole } from '@/core/whoAmI'

/** Where buyers go on. The payment is left behind, so that going back does not lead to a second one. */
export const leaveCheckout = (subdomain: string) => {
  if (accounts.userId.value) return router.replace({ name: 'clientMore' })
  const { email, lang } = formCompleted.value!
  formCompleted.set({ email, lang })
  return router.replace({ name: 'checkoutCompleted', params: { subdomain } })
}

/** Whoever was sent to pay by a link is not led back to that link. */
export const leaveUnpaid = () => {
  if (!payLinkOrigin.value || !isRole('client')) return goBack()
  payLinkOrigin.clear()
  return go('dashboardClient')
}
