import { computed, watch } from 'vue'
import { useRoute } from 'vue-router'
import type { Addon, Plan } from '@/both/contract/products'
import { Professionals, type Collection } from '@/collections'
import { accounts, subscribe, type Subscription } from '@/core/connection'
import { router } from '@/core/routing'
import { answersToHandOver } from '@/core/signUpKeys'
import { client, role } from '@/core/whoAmI'

const sellerOf = (product: Plan | Addon) => ('owner' in product ? product.owner : product.professionalId)

/**
 * Finds the product in the address of a checkout page, and the trainer who sells it. Visitors who have not signed up
 * yet are sent to the sign-up page. If the link has no valid product, the page for invalid links opens.
 */
export const useProductOfLink = <P extends Plan | Addon>(
  kind: 'product' | 'addon',
  collection: Collection<P>,
  subscribeToProduct: (args: () => [string] | undefined) => Subscription,
) => {
  const { params, query } = useRoute()
  const subdomain = String(params.subdomain)
  const id = query[kind] ? String(query[kind]) : undefined
  const isSignedUp = !!accounts.userId.value || !!answersToHandOver()

  const business = subscribe('exposedProfessionalBySubdomain', () => [subdomain])
  subscribe('profLogoBySubdomain', () => [subdomain])
  const offer = subscribeToProduct(() => (id ? [id] : undefined))

  const professional = computed(() => business.find(Professionals)[0])
  const product = computed(() => {
    const sold = offer.find(collection)[0]
    const seller = client.value?.subscriptionData.professionalId ?? professional.value?._id
    return sold && sellerOf(sold) === professional.value?._id && seller === professional.value._id
      ? sold
      : undefined
  })
  const isLinkInvalid = () => !id || (business.ready && offer.ready && !product.value)

  // Opens the sign-up page. With `#password`, the page asks only for the password if the other answers are still
  // stored.
  const signUp = () => router.replace({ name: 'checkout', params: { subdomain }, query, hash: '#password' })
  if (!isSignedUp) void signUp()
  else {
    watch(role, who => who && who !== 'client' && !answersToHandOver() && void signUp(), { immediate: true })
    watch(isLinkInvalid, isInvalid => isInvalid && void router.replace({ name: 'errorLinkProduct' }), {
      immediate: true,
    })
  }
  return { subdomain, professional, product }
}
