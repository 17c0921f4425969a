import type { Language } from '@/both/contract/core'
import { callQuietly, Refused } from '@/core/connection'
import { currentLanguage, t } from '@/i18n'

/**
 * Throws if the email belongs to another account. If that account has not confirmed the email, the server sends a mail
 * with which the owner of the email can sign up.
 */
export const checkEmailIsFree = async (email: string, proof?: string, invitation?: string) => {
  const language = currentLanguage.value as Language
  if (await callQuietly('mayRegister', { email, proof, invitation, language })) return
  throw new Refused('ownEmailTaken', t('refusals.OWNEMAILTAKEN'))
}
