import { signatureOfLink } from '@/both/checkoutLink'
import type { Client } from '@/both/contract/clients'
import { signUpRecord } from '@/both/newClientRecord'
import type { SignUpAnswers } from '@/both/signUp'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { hashPassword, hasPassword, isProof, normalEmail, signUpWith } from '../accounts'
import { enrol } from './newClient'

/** Returns a client whom the team has added, and who has not signed up or has not chosen a password yet. */
export const invitedClient = (professionalId: string, email: string): Client | undefined =>
  db.Clients.find({
    'personalData.email': normalEmail(email),
    'subscriptionData.professionalId': professionalId,
  }).find(
    ({ userId, subscriptionData }) =>
      subscriptionData.pendingInvitation || (!!userId && !hasPassword(userId)),
  )

/**
 * Returns the open invitation for this email address. Returns undefined if `proof` is valid, because the visitor has
 * then opened the link in the invitation.
 */
export const guestWithoutProof = (professionalId: string, typed: string, proof: string) => {
  const email = normalEmail(typed)
  const guest = db.Guests.findOne({ type: 'client', enrolledAt: null, professionalId, email })
  return guest && !isProof(proof, email) ? { email, name: '', surname: '', ...guest } : undefined
}

/**
 * Creates the account and the client for a visitor who buys something. The promise resolves to a function that returns
 * the client's id. Call that function in the transaction that takes the payment:
 *
 *     const enrolClient = await signUpClient(answers, professionalId, caller.connection.network)
 *     return () => {
 *       const clientId = enrolClient()
 *       …
 *     }
 *
 * `enrolClient` also sends the mails and does everything else that follows a sign-up. It throws if the email address
 * already has an account, or if the business accepts no more clients. It also throws for invited visitors who have not
 * used the link in their mail: only this link proves that the email address is theirs.
 */
export async function signUpClient(
  answers: SignUpAnswers,
  professionalId: string,
  network: string,
): Promise<() => string> {
  const { password, lang } = answers
  const email = normalEmail(answers.email)
  const hash = password === undefined ? undefined : await hashPassword(password, network)
  return () => {
    const proof = signatureOfLink('proof', answers.originURL)
    if (invitedClient(professionalId, email) || guestWithoutProof(professionalId, email, proof))
      refuse('invited')
    const userId = signUpWith(proof, email, hash, 'client', { language: lang })
    return enrol(signUpRecord(answers), professionalId, email, userId)
  }
}
