import { isSealed, sealOf } from '../../connection/seals'
import { userByEmail } from './accounts'

const [READS, BEGINS_ANEW] = ['reads', 'begins anew']

/**
 * Stands in links that are mailed to somebody who has no account yet, and in no others. Where an account that nobody has
 * confirmed has the address, the mail says that it loses it.
 */
export const proofOf = (email: string) => sealOf(userByEmail(email)?.unconfirmed ? BEGINS_ANEW : READS, email)

export const isNewStart = (proof: string, email: string) => isSealed(proof, BEGINS_ANEW, email)
export const isProof = (proof: string, email: string) =>
  isSealed(proof, READS, email) || isNewStart(proof, email)
