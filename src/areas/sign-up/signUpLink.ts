/**
 * Reads the link that opened the sign-up page: the trainer, the product to buy, the tags and the invited person. Then
 * shows the wizard, asks whether the link is meant for the signed-in user, or opens another page.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { isCurrentPlan, subscribeRoute } from '@/both/subscribeRules'
import { Addons, Professionals, SubscriptionPlans } from '@/collections'
import { accounts, call, callQuietly, subscribe } from '@/core/connection'
import { go, router } from '@/core/routing'
import { payLinkOrigin, product } from '@/core/signUpKeys'
import { client, role } from '@/core/whoAmI'
import { toast } from '@/kit/messages'
import { t } from '@/i18n'
import { openedLink } from '@/core/openedLink'
import { tagsIn, textIn } from './query'
import { userToAsk, type SignedInAs } from './signedInAs'

/** Calls `act` once, as soon as `source` returns a value. */
export const whenAvailable = <T>(source: () => T, act: (found: NonNullable<T>) => unknown) => {
  const stop = watch(
    source,
    found => {
      if (!found) return
      queueMicrotask(() => stop())
      act(found)
    },
    { immediate: true },
  )
}

/** Opens another page in place of the current one, so that "back" does not return here. */
const replacePage = (name: Parameters<typeof go>[0], subdomain?: string, query?: Record<string, string>) =>
  router.replace({ name, params: subdomain ? { subdomain } : {}, query })

/** The end of the address to which visitors return after signing in. */
export const SIGNED_IN = '#signed-in'

/** Returns the data of the link. `open` becomes true when everything is loaded and the wizard can be shown. */
export const useSignUpLink = () => {
  const { params, hash } = useRoute()
  const { query, address, hidden, forgetPerson } = openedLink()
  const subdomain = String(params.subdomain)
  const [productId, addonId, tags] = [textIn(query, 'product'), textIn(query, 'addon'), tagsIn(query)]
  const planId = productId === 'invitation' ? '' : productId
  const proof = textIn(query, 'proof').slice(0, 100)
  const person = {
    email: textIn(query, 'email').trim(),
    name: textIn(query, 'name'),
    surname: textIn(query, 'surname'),
  }

  const subscriptions = {
    professional: subscribe('exposedProfessionalBySubdomain', () => [subdomain]),
    plan: subscribe('subscriptionPlansById', () => (planId ? [planId] : undefined)),
    addon: subscribe('addonById', () => (addonId ? [addonId] : undefined)),
  }
  const professional = computed(() => subscriptions.professional.find(Professionals)[0])
  const takesPlan = computed(() => !!planId && !!professional.value?.paymentsData)
  const plan = computed(() => {
    const [named] = takesPlan.value ? subscriptions.plan.find(SubscriptionPlans) : []
    return named?.owner === professional.value?._id ? named : undefined
  })
  const addon = computed(() => {
    const [named] = takesPlan.value ? [] : subscriptions.addon.find(Addons)
    return named?.professionalId === professional.value?._id ? named : undefined
  })

  const isLoaded = () =>
    subscriptions.professional.ready &&
    (!planId || subscriptions.plan.ready) &&
    (!addonId || subscriptions.addon.ready) &&
    (!accounts.userId.value || (role.value && (role.value !== 'client' || client.value)))

  const isLinkValid = async () => {
    if (!professional.value) return false
    const [first = ''] = tags ?? []
    const asked = { _tagName: first, _type: 'client', _profId: professional.value._id } as const
    if (first.trim() && !(await callQuietly('getTagsByName', asked))) return false
    // Checked last, because the trainer may delete the product during the call.
    return takesPlan.value ? !!plan.value : !addonId || !!addon.value
  }

  const isInvited = computed(() => !!client.value?.subscriptionData.pendingInvitation)
  /** Opens the product of the link, for clients who have already signed up. */
  const openProductForClient = async ({ _id, subscriptionData }: NonNullable<typeof client.value>) => {
    if (addonId) {
      payLinkOrigin.set(true)
      return replacePage('checkoutPayAddon', subdomain, { addon: addonId })
    }
    if (!planId) {
      toast(t('singupform.ISCLIENT'))
      return replacePage('dashboardClient')
    }
    if (isCurrentPlan(subscriptionData, { _id: planId })) {
      if (subscriptionData.status === 'incomplete')
        return replacePage('checkoutPay', subdomain, { product: planId })
      toast(t('clients.clientsoptions.OWNPLAN'))
      return replacePage('manageSubscriptionByClient')
    }
    if (!(await call('validSubscriptionPlansToCLient', { clientId: _id, productId: planId })))
      return replacePage('errorLinkProduct')
    const routeName = subscribeRoute(subscriptionData)
    payLinkOrigin.set(routeName === 'checkoutPay' || undefined)
    return replacePage(routeName, subdomain, { product: planId })
  }

  const open = ref(false)
  const signedIn = shallowRef<SignedInAs>()
  const failure = shallowRef<unknown>()
  const chooseNextPage = async () => {
    product.clear()
    const own = client.value
    await hidden
    if (!(await isLinkValid())) return replacePage('errorLinkProduct')
    const isSure = !!planId || !!addonId || hash === SIGNED_IN
    signedIn.value = userToAsk(professional.value!, person.email, isSure)
    if (signedIn.value) return
    if (own && !isInvited.value) return openProductForClient(own)
    product.set(plan.value)
    open.value = true
  }
  const check = async () => {
    failure.value = undefined
    await chooseNextPage().catch(error => (failure.value = error))
  }
  const checkWhenLoaded = () => whenAvailable(isLoaded, check)
  /** Continues after the previous user has signed out, so that another person can sign up. */
  const continueAfterSignOut = () => {
    if (signedIn.value?.needsOtherEmail) {
      forgetPerson()
      person.email = ''
    }
    signedIn.value = undefined
    checkWhenLoaded()
  }
  // Checks the link only once, so that the answers are not lost if the product changes later.
  checkWhenLoaded()

  return {
    subdomain,
    address,
    tags,
    person,
    proof,
    professional,
    plan,
    addon,
    productId,
    open,
    signedIn,
    continueAfterSignOut,
    isInvited,
    failure,
    check,
    checkWhenLoaded,
  }
}
export type SignUpLink = ReturnType<typeof useSignUpLink>
