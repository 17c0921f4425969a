import { settings } from '../settings'

export { webAddress } from '@/both/webAddress'

/** Where the platform is on the web, for addresses that are given to others. */
export const siteAddress = () => settings.platformAppURL || location.origin
