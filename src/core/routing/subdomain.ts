import { settings } from '@/core/settings'

/** The tenant that the page's host name names: its first label, but for the one professional with an own domain. */
export const getSubdomain = (host = location.hostname) => {
  const { customDomainWord, customDomainSubdomain } = settings
  if (customDomainWord && host.includes(customDomainWord)) return customDomainSubdomain
  return host.split('.')[0]!
}
