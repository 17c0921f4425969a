import type { Professional } from '@/both/contract/core'
import { webAddress } from '@/core/helpers/webAddress'
import { settings } from '@/core/settings'

/**
 * The addresses of the clients' app in the Android and iOS stores: the professional's own app, or else the platform's.
 */
export const storesOf = (professional?: Professional) => {
  const { android = '', ios = '' } = professional?.personalData?.linkToStores ?? {}
  const usual = settings.defaultLinkToStores
  return { android: webAddress(android) ?? usual.android, ios: webAddress(ios) ?? usual.ios }
}
