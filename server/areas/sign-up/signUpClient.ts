import { signOfLink } from '@/both/checkoutLink'
import type { Client } from '@/both/contract/clients'
import { signUpRecord } from '@/both/newClientRecord'
import type { SignUpAnswers } from '@/both/signUp'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { hashPassword, hasPassword, isProof, normalEmail, signUpWith } from '../accounts'
import { enrol } from './newClient'

/** A client whom the professional has added, and who has not signed up or chosen a password yet. */
export const invitedClient = (professionalId: string, email: string): Client | undefined =>
  db.Clients.find({
    'personalData.email': normalEmail(email),
    'subscriptionData.professionalId': professionalId,
  }).find(
    ({ userId, subscriptionData }) =>
      subscriptionData.pendingInvitation || (!!userId && !hasPassword(userId)),
  )

/** Somebody who was asked by mail to sign up, and does not come from there. */
export const waitingGuest = (professionalId: string, typed: string, proof: string) => {
  const email = normalEmail(typed)
  const guest = db.Guests.findOne({ type: 'client', enrolledAt: null, professionalId, email })
  return guest && !isProof(proof, email) ? { email, name: '', surname: '', ...guest } : undefined
}

/**
 * Makes account and client of a visitor who has answered everything and pays. All waiting is over when this resolves.
 * What it gives belongs into the transaction that takes the payment, and gives the client's id; it refuses when the
 * address has an account or no place is left:
 *
 *     const enrolClient = await signUpClient(formCompleted, professionalId, caller.connection.network)
 *     return () => {
 *       const clientId = enrolClient()
 *       …
 *     }
 *
 * Note, mail and the rest of what follows from a sign-up are done with it. Whoever has an invitation that waits comes in
 * by a mail first: only its reader can tell that the address is theirs, and buy in that person's name.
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
    const proof = signOfLink('proof', answers.originURL)
    if (invitedClient(professionalId, email) || waitingGuest(professionalId, email, proof))
      refuse(
        'invited',
        'Este correo ya tiene una invitación. Vuelve al primer paso y te enviaremos el acceso.',
      )
    const userId = signUpWith(proof, email, hash, 'client', { language: lang })
    return enrol(signUpRecord(answers), professionalId, email, userId)
  }
}
