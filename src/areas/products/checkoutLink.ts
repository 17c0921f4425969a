import type { Professional } from '@/both/contract/core'
import { checkoutPath } from '@/both/checkoutLink'
import { copyText } from '@/kit/actions/copyText'
import { settings } from '@/core/settings'
import { business } from '@/core/whoAmI'
import { t } from '@/i18n'
import { toast } from '@/kit/messages'

/**
 * Returns the origin for links to the shop. Businesses with their own phone app also have their own domain or
 * subdomain.
 */
const originFor = (owner: Professional) => {
  const { app_saas, customDomain } = owner.preferences?.terms ?? {}
  if (app_saas && customDomain) return `https://${customDomain}`
  const { subdomain, linkToStores, domain } = owner.personalData ?? {}
  if (!linkToStores?.android || !settings.landingWebDomain) return location.origin
  return `https://${subdomain}.${settings.landingWebDomain}${domain || '.es'}`
}

/**
 * Returns the link to the page where visitors and clients can buy a plan (`product`) or an add-on. Undefined if the
 * business has no subdomain.
 */
export const checkoutLink = (wanted: { product: string } | { addon: string }) => {
  const owner = business.value
  const subdomain = owner?.personalData?.subdomain
  return subdomain && originFor(owner) + checkoutPath(subdomain, wanted)
}

export const copyLink = async (wanted: Parameters<typeof checkoutLink>[0]) => {
  const link = checkoutLink(wanted)
  if (!link) return toast(t('refusals.NOSUBDOMAIN'), { kind: 'error' })
  await copyText(link, t('payments.plans.LINKCOPIED'), t('payments.plans.COPYBYHAND'))
}
