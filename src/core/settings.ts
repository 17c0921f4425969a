import type { Settings } from '@/both/settings'

const element = globalThis.document?.getElementById('settings')

/** What the server tells every page when it is opened. */
export const settings: Settings = JSON.parse(element?.textContent || '{}')

/** Where the platform is on the web, for addresses that are given to others. */
export const siteAddress = () => settings.webAddress || location.origin
