import type { Professional } from '@/both/contract/core'
import { webAddress } from '@/core/helpers/webAddress'
import { settings } from '@/core/settings'

/** Where the app for clients is found: the professional's own one, or the platform's in a store that lacks it. */
export const storesOf = (professional?: Professional) => {
  const { android = '', ios = '' } = professional?.personalData?.linkToStores ?? {}
  const usual = settings.defaultLinkToStores
  return { android: webAddress(android) ?? usual.android, ios: webAddress(ios) ?? usual.ios }
}
