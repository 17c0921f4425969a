import type { Professional } from '@/both/contract/core'
import { webAddress } from '@/core/helpers/webAddress'
import { openAddress } from '@/core/phoneApp'
import { go } from '@/core/routing'

type Terms = NonNullable<Professional['preferences']>['terms']
export type LegalPage = 'termsConditions' | 'privacyPolicy'

/**
 * The address of a business's own legal text, or undefined if the business uses the text of the platform. A business
 * without its own terms also uses the platform's privacy policy, even if it has entered a privacy policy.
 */
export const ownLegalAddress = (page: LegalPage, own: Terms) => {
  if (!own?.terms) return undefined
  const typed = page === 'termsConditions' ? own.terms : own.privacy_policy
  return typed ? webAddress(typed) : undefined
}

export const openLegalPage = (page: LegalPage, own: Terms) => {
  const address = ownLegalAddress(page, own)
  return address ? openAddress(address) : go(page)
}
