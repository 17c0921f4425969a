import { sessionKey } from '@/core/session'
import { siteAddress } from '@/core/helpers/webAddress'
import { settings } from '@/core/settings'

/** The phone app that shows the page, by its package name; a browser has none. */
export const packageName = sessionKey<string>('packageName')

/** Where the clients of a professional's own phone app sign up. */
export const newClientLink = (packageName: string | undefined) => {
  const app = settings.whiteLabelApps.find(app => app.packageName === packageName)
  if (!app) return undefined
  const tag = encodeURIComponent(app.tag)
  return `${siteAddress()}/checkout-form/${app.subdomain}?product=invitation&tags%5B0%5D=${tag}`
}
