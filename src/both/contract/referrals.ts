import { z } from 'zod'
import { id, keyOf, limited, method, publication, text, type Shape } from './define'

/** A referral code. It cannot be empty: an empty code could match professionals who signed up without one. */
const code = text(100).min(1)

/** A professional who signed up with a referral code. Only the name and whether the account is active are sent. */
export const referredShape = z.object({
  _id: id,
  personalData: z.object({ name: z.string() }),
  subscriptionData: z.object({ status: z.literal('active').optional() }),
})
export type Referred = Shape<typeof referredShape>

export const methods = {
  /** Returns the professionals who signed up with the caller's own code. Throws for other codes. */
  getPtsReferrals: method(
    'owner',
    [z.object({ code: keyOf('Professionals', 'personalData.referralCode', 100) })],
    z.array(referredShape),
  ),
  /** Returns the ids of the professionals who signed up with a code, and whether their accounts are active. */
  professionalClientsReferral: method(
    limited('guessable', 'anyone'),
    [code],
    z.array(z.object({ _id: id, active: z.boolean() })),
  ),
}

export const publications = {
  /** The names of the professionals who signed up with a code. */
  referralProfessionals: publication(limited('guessable', 'anyone'), [code], ['Professionals']),
}
