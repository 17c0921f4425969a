import type { Language } from '@/both/contract/core'
import { callQuietly, Refused } from '@/core/connection'
import { currentLanguage, t } from '@/i18n'

/** Refuses the address of an account, and has its reader told how to begin anew. */
export const checkAddress = async (email: string, proof?: string, invitation?: string) => {
  const language = currentLanguage.value as Language
  if (await callQuietly('mayRegister', { email, proof, invitation, language })) return
  throw new Refused('ownEmailTaken', t('refusals.OWNEMAILTAKEN'))
}
