import type { Language } from '@/both/contract/core'
import { callQuietly, Refused } from '@/core/connection'
import { currentLanguage, t } from '@/i18n'

/**
 * Throws if the email belongs to an account. The server then sends a mail to that email that explains how to sign up
 * again.
 */
export const checkAddress = async (email: string, proof?: string, invitation?: string) => {
  const language = currentLanguage.value as Language
  if (await callQuietly('mayRegister', { email, proof, invitation, language })) return
  throw new Refused('ownEmailTaken', t('refusals.OWNEMAILTAKEN'))
}
