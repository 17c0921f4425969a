import { sessionKey } from '@/core/session'

/** True from the end of the onboarding until the home page has offered to choose a theme. */
export const registerFinish = sessionKey<boolean>('registerFinish')
