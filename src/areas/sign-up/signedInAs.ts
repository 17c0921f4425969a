import { fixCapitals, businessName } from '@/both/people'
import type { Professional } from '@/both/contract/core'
import { client, professional, user } from '@/core/whoAmI'
import { t } from '@/i18n'

export interface SignedInAs {
  name: string
  text: string
  /** The email in the link belongs to a client of another trainer, so another email is needed. */
  needsOtherEmail?: boolean
}

const same = (one: string, other = '') => one.toLowerCase() === other.toLowerCase()

/**
 * Returns the signed-in user if the link may be meant for another person, so that the page can ask. Phones are shared,
 * and links are forwarded. The page asks if the link contains another email, or if the user is already a client. With
 * `isSure`, it does not ask clients of this trainer: they want to buy something, or have just signed in.
 */
export const userToAsk = (business: Professional, email: string, isSure: boolean): SignedInAs | undefined => {
  if (!user.value) return undefined
  const name = fixCapitals((client.value ?? professional.value)?.personalData?.name) || user.value.email
  const params = { name, email, business: businessName(business) }
  if (email && !same(email, user.value.email)) return { name, text: t('singupform.FOROTHER', params) }
  // Trainers open their own links to look at them.
  if (!client.value) return undefined
  const { professionalId, pendingInvitation } = client.value.subscriptionData
  if (professionalId !== business._id)
    return { name, text: t('singupform.OTHERTRAINER', params), needsOtherEmail: true }
  return isSure || pendingInvitation ? undefined : { name, text: t('singupform.CLIENTHERE', params) }
}
