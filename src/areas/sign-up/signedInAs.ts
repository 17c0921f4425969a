import { asSpoken, businessName } from '@/both/people'
import type { Professional } from '@/both/contract/core'
import { client, professional, user } from '@/core/whoAmI'
import { t } from '@/i18n'

export interface SignedInAs {
  name: string
  text: string
  /** Whether the link's address is that of a client of somebody else. */
  needsOtherEmail?: boolean
}

const same = (one: string, other = '') => one.toLowerCase() === other.toLowerCase()

/**
 * Phones are shared, and links handed on: tells who is signed in here where the link of a business is for somebody else, or
 * for another address. Whoever has come for more than to sign up, or signed in for it, is sure to be who they are.
 */
export const someoneElse = (
  business: Professional,
  email: string,
  isSure: boolean,
): SignedInAs | undefined => {
  if (!user.value) return undefined
  const name = asSpoken((client.value ?? professional.value)?.personalData?.name) || user.value.email
  const told = { name, email, business: businessName(business) }
  if (email && !same(email, user.value.email)) return { name, text: t('singupform.FOROTHER', told) }
  // Trainers look at their own links.
  if (!client.value) return undefined
  const { professionalId, pendingInvitation } = client.value.subscriptionData
  if (professionalId !== business._id)
    return { name, text: t('singupform.OTHERTRAINER', told), needsOtherEmail: true }
  return isSure || pendingInvitation ? undefined : { name, text: t('singupform.CLIENTHERE', told) }
}
