import { go, goBack, router } from '@/core/routing'
import { answersToHandOver, formCompleted, knownEmail, payLinkOrigin } from '@/core/signUpKeys'
import { isRole } from '@/core/whoAmI'

/**
 * For buyers whose email already has an account, for example because an earlier payment failed. They sign in, and
 * return to this purchase.
 */
export const buySignedIn = () => {
  const { params, query } = router.currentRoute.value
  knownEmail.set(answersToHandOver()?.email)
  const next = router.resolve({ name: 'checkout', params, query }).fullPath
  return router.replace({ name: 'loginClientsTralo', query: { next } })
}

/** Opens the page after a purchase. It replaces the payment page, so that "back" does not lead to a second payment. */
export const leaveCheckout = (subdomain: string) => {
  if (isRole('client')) return router.replace({ name: 'clientMore' })
  const { email, lang } = formCompleted.value!
  formCompleted.set({ email, lang })
  const { lang: readIn } = router.currentRoute.value.query
  return router.replace({ name: 'checkoutCompleted', params: { subdomain }, query: { lang: readIn } })
}

/**
 * Leaves the payment page without paying. Clients who came by a link go to the home page, because the link would send
 * them back here.
 */
export const leaveUnpaid = () => {
  if (!payLinkOrigin.value || !isRole('client')) return goBack()
  payLinkOrigin.clear()
  return go('dashboardClient')
}
