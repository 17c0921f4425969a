import { sessionKey } from '@/core/session'

/** The signed-in user's language, by which language-specific content is chosen. */
export const userLang = sessionKey<string>('userLang', { keep: 'device' })
