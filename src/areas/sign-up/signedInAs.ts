import { fixCapitals, businessName } from '@/both/people'
import type { Professional } from '@/both/contract/core'
import { client, professional, user } from '@/core/whoAmI'
import { t } from '@/i18n'

export interface SignedInAs {
  name: string
  text: string
  /** Whether the visitor needs another email, because the email in the link belongs to a client of another trainer. */
  needsOtherEmail?: boolean
}

const same = (one: string, other = '') => one.toLowerCase() === other.toLowerCase()

/**
 * Returns the signed-in user if the link may be meant for another person. The page then asks who wants to sign up.
 * `isSure` is true if the link leads to a product, or if the visitor has just signed in. Clients of this trainer are
 * then not asked.
 */
export const userToAsk = (business: Professional, email: string, isSure: boolean): SignedInAs | undefined => {
  if (!user.value) return undefined
  const name = fixCapitals((client.value ?? professional.value)?.personalData?.name) || user.value.email
  const params = { name, email, business: businessName(business) }
  if (email && !same(email, user.value.email)) return { name, text: t('singupform.FOROTHER', params) }
  // Do not ask trainers who wants to sign up, because they often open their own links to test them.
  if (!client.value) return undefined
  const { professionalId, pendingInvitation } = client.value.subscriptionData
  if (professionalId !== business._id)
    return { name, text: t('singupform.OTHERTRAINER', params), needsOtherEmail: true }
  return isSure || pendingInvitation ? undefined : { name, text: t('singupform.CLIENTHERE', params) }
}
