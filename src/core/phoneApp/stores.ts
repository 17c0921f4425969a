import type { Professional } from '@/both/contract/core'
import { webAddress } from '@/core/helpers/webAddress'
import { settings } from '@/core/settings'

/**
 * The addresses of the clients' app in the Android and iOS stores: the professional's own app, or else the platform's.
 */
export const storesOf = (professional?: Professional) => {
  const { android = '', ios = '' } = professional?.personalData?.linkToStores ?? {}
  const platformStores = settings.defaultLinkToStores
  return {
    android: webAddress(android) ?? platformStores.android,
    ios: webAddress(ios) ?? platformStores.ios,
  }
}
