import { sessionKey } from '@/core/session'
import { siteAddress } from '@/core/helpers/webAddress'
import { settings } from '@/core/settings'

/** The package name of the phone app that shows this page. Not set in a browser. */
export const packageName = sessionKey<string>('packageName')

/** Returns the sign-up address of the business that owns the phone app `packageName`. Undefined for other apps. */
export const newClientLink = (packageName: string | undefined) => {
  const app = settings.whiteLabelApps.find(app => app.packageName === packageName)
  if (!app) return undefined
  const tag = encodeURIComponent(app.tag)
  return `${siteAddress()}/checkout-form/${app.subdomain}?product=invitation&tags%5B0%5D=${tag}`
}
