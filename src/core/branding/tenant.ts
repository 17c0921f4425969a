/**
 * Finds the business whose brand (name, logo and colors) the page shows. Signed-in users see their own business. What
 * visitors see depends on the address: each business has a subdomain, which is stored on the device for later visits.
 */
import { computed, watch } from 'vue'
import { fileLink, Guests, Images, Professionals } from '@/collections'
import { router } from '@/core/routing'
import { subscribe } from '../connection'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { business, client, role, user } from '@/core/whoAmI'

/** The subdomain of the business that visitors of this device see. */
export const subdomain = sessionKey<string>('subdomain', { keep: 'device' })

/** Whether this deployment serves all businesses. Otherwise, it serves only the business in `settings.subdomain`. */
const isGenericBuild = settings.subdomain === 'app'
const route = router.currentRoute

const invitation = computed(() =>
  route.value.name === 'invitationCollaborators' ? Guests.findOne(String(route.value.params.id)) : undefined,
)

/**
 * The professional whose brand is shown: the sender of the invitation that is open, else the owner of the signed-in
 * user's business, else the owner of `subdomain`.
 */
export const tenant = computed(() => {
  if (invitation.value?.professionalId) return Professionals.findOne(invitation.value.professionalId)
  if (role.value === 'client') {
    const own = client.value?.subscriptionData.professionalId
    if (own) return Professionals.findOne(own)
  } else if (role.value && business.value) return Professionals.findOne(business.value._id) ?? business.value
  return subdomain.value ? Professionals.findOne({ 'personalData.subdomain': subdomain.value }) : undefined
})

const DEFAULT_LOGO = { link: '/img/logo-senvara-3.0.png' }

/**
 * Returns the logo of the business. If there is none, returns the platform's logo or, in a deployment for a single
 * business, an empty link.
 */
export const logoTrainer = () => {
  const logoId = tenant.value?.personalData?.images?.logoId
  const logo = logoId ? Images.findOne(logoId) : undefined
  if (logo) return { link: fileLink(logo) }
  return isGenericBuild ? DEFAULT_LOGO : { link: '' }
}

/**
 * The subdomain in the page's address: in the path or, for links from mails, in the query. If the address has no
 * subdomain, public pages use `settings.subdomain` in a deployment for a single business.
 */
const subdomainOfPage = () => {
  const { params, meta, redirectedFrom } = route.value
  const subdomainInAddress = params.subdomain || (redirectedFrom ?? route.value).query.subdomain
  if (typeof subdomainInAddress === 'string' && subdomainInAddress) return subdomainInAddress
  return meta.audience === 'anyone' && !isGenericBuild ? settings.subdomain : undefined
}

const visitorArgs = (): [string] | undefined =>
  !user.value && subdomain.value ? [subdomain.value] : undefined

/**
 * The arguments of the subscription for collaborators. Like visitors, collaborators subscribe to the public data of
 * their business, so that the page shows changes of the brand.
 */
const collaboratorArgs = (): [string] | undefined => {
  const ownerSubdomain = role.value === 'collaborator' && business.value?.personalData?.subdomain
  return ownerSubdomain ? [ownerSubdomain] : undefined
}

/**
 * Keeps the subdomain, and the public data and the logo of its business, up to date for as long as the application
 * runs.
 */
export const followTenant = () => {
  watch(subdomainOfPage, current => current && subdomain.set(current), { immediate: true })
  subscribe('exposedProfessionalBySubdomain', () => visitorArgs() ?? collaboratorArgs())
  subscribe('profLogoBySubdomain', visitorArgs)
  subscribe('singleProfessionalForClient', () => (role.value === 'client' ? [] : undefined))
}
