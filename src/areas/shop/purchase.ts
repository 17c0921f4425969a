import { phoneApp } from '@/core/phoneApp'
import { go, goBack, router } from '@/core/routing'
import { answersToHandOver, formCompleted, knownEmail, payLinkOrigin } from '@/core/signUpKeys'
import { isRole } from '@/core/whoAmI'
import { fetchAhead } from '@/frame/guards'

/**
 * Opens the sign-in page, which leads back to this purchase. Used if the buyer's email already has an account, for
 * example because an earlier payment failed.
 */
export const signInToBuy = () => {
  const { params, query } = router.currentRoute.value
  knownEmail.set(answersToHandOver()?.email)
  const next = router.resolve({ name: 'checkout', params, query }).fullPath
  return router.replace({ name: 'loginClientsTralo', query: { next } })
}

/** Opens the page after a purchase. Replaces the payment page, so that "back" does not lead to a second payment. */
export const leaveCheckout = (subdomain: string) => {
  if (isRole('client')) return router.replace({ name: 'clientMore' })
  const { email, lang } = formCompleted.value!
  formCompleted.set({ email, lang })
  const { lang: language } = router.currentRoute.value.query
  return router.replace({ name: 'checkoutCompleted', params: { subdomain }, query: { lang: language } })
}

/**
 * Loads the code of the page that `leaveCheckout` opens. Call this when the payment page opens: a buyer who loses the
 * connection after the payment would stay on the payment page, and might pay twice. If loading fails, the buyer can still
 * pay, and `leaveCheckout` tries again.
 */
export const fetchNextPage = () =>
  fetchAhead(router.resolve({ name: isRole('client') ? 'clientMore' : 'checkoutCompleted' }))

/**
 * Leaves the payment page without paying. Clients who came by a link go to the home page, because "back" would open the
 * link again, which leads to the payment page.
 */
export const leaveWithoutPaying = () => {
  if (!payLinkOrigin.value || !isRole('client')) return goBack()
  payLinkOrigin.clear()
  return go('dashboardClient')
}

/**
 * The `target` of links to unpaid invoices. The phone app opens them in the phone's browser, because it has no way back
 * from the page of the card provider.
 */
export const windowForInvoice = phoneApp.isPresent ? '_blank' : undefined
