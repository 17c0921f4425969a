import { z } from 'zod'
import { id, keyOf, limited, method, publication, text, type Shape } from './define'

/** Whoever came without a code may have an empty one. */
const code = text(100).min(1)

/** Of whoever signed up with a code nothing is told but a name, and whether they are active. */
export const referredShape = z.object({
  _id: id,
  personalData: z.object({ name: z.string() }),
  subscriptionData: z.object({ status: z.literal('active').optional() }),
})
export type Referred = Shape<typeof referredShape>

export const methods = {
  /** For one's own code. */
  getPtsReferrals: method(
    'owner',
    [z.object({ code: keyOf('Professionals', 'personalData.referralCode', 100) })],
    z.array(referredShape),
  ),
  /** Which of them are active. */
  professionalClientsReferral: method(
    limited('trying', 'anyone'),
    [code],
    z.array(z.object({ _id: id, active: z.boolean() })),
  ),
}

export const publications = {
  /** The names of those who signed up with a code. */
  referralProfessionals: publication(limited('trying', 'anyone'), [code], ['Professionals']),
}
