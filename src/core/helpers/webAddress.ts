import { settings } from '../settings'

export { webAddress } from '@/both/webAddress'

/** The public address of the platform, for links that users share. */
export const siteAddress = () => settings.platformAppURL || location.origin
