import { isSignedBy, sign } from '../../rights/signatures'
import { userByEmail } from './accounts'

const [READS, BEGINS_ANEW] = ['reads', 'begins anew']

/**
 * Returns the code for the link in a sign-up mail. The code proves that the visitor can read mails to this email. If an
 * unconfirmed account already has the email, the code is a different one: signing up with it takes the email from that
 * account. The mail warns about this.
 */
export const proofOf = (email: string) => sign(userByEmail(email)?.unconfirmed ? BEGINS_ANEW : READS, email)

export const isNewStart = (proof: string, email: string) => isSignedBy(proof, BEGINS_ANEW, email)
export const isProof = (proof: string, email: string) =>
  isSignedBy(proof, READS, email) || isNewStart(proof, email)
