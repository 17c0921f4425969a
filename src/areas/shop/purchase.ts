import { go, goBack, router } from '@/core/routing'
import { answersToHandOver, formCompleted, knownEmail, payLinkOrigin } from '@/core/signUpKeys'
import { isRole } from '@/core/whoAmI'

/** Whoever has an account by now, from another window or by a payment that failed, signs in and goes on to the link. */
export const buySignedIn = () => {
  const { params, query } = router.currentRoute.value
  knownEmail.set(answersToHandOver()?.email)
  const next = router.resolve({ name: 'checkout', params, query }).fullPath
  return router.replace({ name: 'loginClientsTralo', query: { next } })
}

/** Where buyers go on. The payment is left behind, so that going back does not lead to a second one. */
export const leaveCheckout = (subdomain: string) => {
  if (isRole('client')) return router.replace({ name: 'clientMore' })
  const { email, lang } = formCompleted.value!
  formCompleted.set({ email, lang })
  const { lang: readIn } = router.currentRoute.value.query
  return router.replace({ name: 'checkoutCompleted', params: { subdomain }, query: { lang: readIn } })
}

/** Whoever was sent to pay by a link is not led back to that link. */
export const leaveUnpaid = () => {
  if (!payLinkOrigin.value || !isRole('client')) return goBack()
  payLinkOrigin.clear()
  return go('dashboardClient')
}
