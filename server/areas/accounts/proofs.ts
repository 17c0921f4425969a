import { isSealed, sealOf } from '../../connection/seals'

const [READS, BEGINS_ANEW] = ['reads', 'begins anew']

/** Stands in links that are mailed to somebody who has no account yet, and in no others. */
export const proofOf = (email: string) => sealOf(READS, email)
/** The same where the reader was asked whether the account that has the address now may lose it. */
export const newStartOf = (email: string) => sealOf(BEGINS_ANEW, email)

export const isNewStart = (proof: string, email: string) => isSealed(proof, BEGINS_ANEW, email)
export const isProof = (proof: string, email: string) =>
  isSealed(proof, READS, email) || isNewStart(proof, email)
