import { isSignedBy, sign } from '../../connection/signatures'
import { userByEmail } from './accounts'

const [READS, BEGINS_ANEW] = ['reads', 'begins anew']

/**
 * Returns the code for the link in a sign-up mail. The code proves that a visitor reads mails to this email. If an
 * unconfirmed account will lose the email, the mail says so, and the code is a different one.
 */
export const proofOf = (email: string) => sign(userByEmail(email)?.unconfirmed ? BEGINS_ANEW : READS, email)

export const isNewStart = (proof: string, email: string) => isSignedBy(proof, BEGINS_ANEW, email)
export const isProof = (proof: string, email: string) =>
  isSignedBy(proof, READS, email) || isNewStart(proof, email)
