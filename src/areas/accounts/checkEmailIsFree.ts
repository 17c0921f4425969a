import type { Language } from '@/both/contract/core'
import { callQuietly, Refused } from '@/core/connection'
import { currentLanguage, t } from '@/i18n'

/**
 * Throws if another account has the email. If that account never confirmed the email, the server sends a mail with a
 * link to sign up.
 */
export const checkEmailIsFree = async (email: string, proof?: string, invitation?: string) => {
  const language = currentLanguage.value as Language
  if (await callQuietly('mayRegister', { email, proof, invitation, language })) return
  throw new Refused('ownEmailTaken', t('refusals.OWNEMAILTAKEN'))
}
