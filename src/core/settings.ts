import type { Settings } from '@/both/settings'

const element = globalThis.document?.getElementById('settings')

/** What the server tells every page when it is opened. */
export const settings: Settings = JSON.parse(element?.textContent || '{}')
