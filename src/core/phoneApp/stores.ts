import type { Professional } from '@/both/contract/core'
import { webAddress } from '@/core/helpers/webAddress'
import { settings } from '@/core/settings'

/** The addresses of the app for clients in both stores: the professional's own app, or else the app of the platform. */
export const storesOf = (professional?: Professional) => {
  const { android = '', ios = '' } = professional?.personalData?.linkToStores ?? {}
  const usual = settings.defaultLinkToStores
  return { android: webAddress(android) ?? usual.android, ios: webAddress(ios) ?? usual.ios }
}
