import type { Professional } from '@/both/contract/core'
import { pathForWithParams } from '@/core/routing'
import { settings } from '@/core/settings'

/** The public page of a business: with an app of its own in the stores, on the platform's public web. */
export const landingAddress = ({ personalData = {} }: Professional) => {
  const { subdomain, linkToStores, domain } = personalData
  if (!subdomain) return undefined
  const path = pathForWithParams('landingTrainers', 'subdomain', subdomain)
  if (!linkToStores || !settings.landingWebDomain) return new URL(path, location.origin).href
  const end = domain === '.com' ? '.com' : '.es'
  return `https://${subdomain}.${settings.landingWebDomain}${end}${path}`
}
