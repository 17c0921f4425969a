import { computed, watch } from 'vue'
import { fileLink, Guests, Images, Professionals } from '@/collections'
import { router } from '@/core/routing'
import { subscribe } from '../connection'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { business, client, role, user } from '@/core/whoAmI'

/** The sub-domain whose professional applies to a visitor of this device. */
export const subdomain = sessionKey<string>('subdomain', { keep: 'device' })

const isGenericBuild = settings.subdomain === 'app'
const route = router.currentRoute

const invitation = computed(() =>
  route.value.name === 'invitationCollaborators' ? Guests.findOne(String(route.value.params.id)) : undefined,
)

/**
 * The professional whose brand applies: of the invitation that is open, of the signed-in user's business,
 * else of the sub-domain.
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

/** What a logo's picture shows: `link` is its address. A branded build has no logo but the professional's. */
export const logoTrainer = () => {
  const logoId = tenant.value?.personalData?.images?.logoId
  const logo = logoId ? Images.findOne(logoId) : undefined
  if (logo) return { link: fileLink(logo) }
  return isGenericBuild ? DEFAULT_LOGO : { link: '' }
}

/**
 * The address names the tenant, in its path or, where a mail has led here, behind it; a public page of a branded build
 * belongs to the build's own.
 */
const subdomainOfPage = () => {
  const { params, meta, redirectedFrom } = route.value
  const named = params.subdomain || (redirectedFrom ?? route.value).query.subdomain
  if (typeof named === 'string' && named) return named
  return meta.audience === 'anyone' && !isGenericBuild ? settings.subdomain : undefined
}

const forVisitor = (): [string] | undefined =>
  !user.value && subdomain.value ? [subdomain.value] : undefined

/** What collaborators hold of their team's owner is a copy: the brand in force comes as visitors get it. */
const forCollaborator = (): [string] | undefined => {
  const ofOwner = role.value === 'collaborator' && business.value?.personalData?.subdomain
  return ofOwner ? [ofOwner] : undefined
}

/** Keeps the tenant's sub-domain and document at hand, for as long as the application runs. */
export const followTenant = () => {
  watch(subdomainOfPage, found => found && subdomain.set(found), { immediate: true })
  subscribe('exposedProfessionalBySubdomain', () => forVisitor() ?? forCollaborator())
  subscribe('profLogoBySubdomain', forVisitor)
  subscribe('singleProfessionalForClient', () => (role.value === 'client' ? [] : undefined))
}
