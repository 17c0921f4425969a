import { isSignedBy, sign } from '../../connection/signatures'
import { userByEmail } from './accounts'

const [READS, BEGINS_ANEW] = ['reads', 'begins anew']

/**
 * Returns the code in links that are mailed to people without an account. The code proves that they read this email. If
 * an unconfirmed account has the email, the code is a different one: it also proves that the mail has said that this
 * account will lose the email.
 */
export const proofOf = (email: string) => sign(userByEmail(email)?.unconfirmed ? BEGINS_ANEW : READS, email)

export const isNewStart = (proof: string, email: string) => isSignedBy(proof, BEGINS_ANEW, email)
export const isProof = (proof: string, email: string) =>
  isSignedBy(proof, READS, email) || isNewStart(proof, email)
