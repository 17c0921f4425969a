import type { Settings } from '@/both/settings'

const element = globalThis.document?.getElementById('settings')

/** The public settings of the server (`server/settings.ts`), which are part of the HTML page. */
export const settings: Settings = JSON.parse(element?.textContent || '{}')
