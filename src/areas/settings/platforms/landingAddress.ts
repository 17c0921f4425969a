import type { Professional } from '@/both/contract/core'
import { pathForWithParams } from '@/core/routing'
import { settings } from '@/core/settings'

/**
 * Returns the address of the trainer's public page. If the trainer has an app in the stores, the page is on a subdomain
 * of the platform's public website.
 */
export const landingAddress = ({ personalData = {} }: Professional) => {
  const { subdomain, linkToStores, domain } = personalData
  if (!subdomain) return undefined
  const path = pathForWithParams('landingTrainers', 'subdomain', subdomain)
  if (!linkToStores || !settings.landingWebDomain) return new URL(path, location.origin).href
  const end = domain === '.com' ? '.com' : '.es'
  return `https://${subdomain}.${settings.landingWebDomain}${end}${path}`
}
