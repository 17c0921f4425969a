import type { Client } from '@/both/contract/clients'
import { checkoutPath } from '@/both/checkoutLink'
import { mayBeAnybody } from '../../mails/reader'
import { db } from '../../store/store'
import { isProof, proofOf, userByEmail } from '../accounts'
import { offerNewStart, removeClient } from '../clients'
import { ownerOf } from './places'

/** Whether there is anything that the sign-up has not brought: from then on it is somebody's account. */
function holdsSomething(client: Client) {
  const { _id, userId, personalData, subscriptionData, nutrition, evolution } = client
  const ofClient = [db.CalEvents, db.CalEventsNutrition, db.Conversations]
  return (
    !!subscriptionData.stripeCustomer ||
    !!subscriptionData.sessionVouchers?.length ||
    !!nutrition?.plan?.length ||
    !!personalData.initialFormCompleted ||
    !!personalData.forms?.some(({ formCompleted }) => formCompleted) ||
    !!evolution?.checks?.length ||
    !!evolution?.photos?.length ||
    ofClient.some(table => table.findOne({ clientId: _id })) ||
    [db.Images, db.Documents, db.VoiceNotes].some(table => table.findOne({ userId }))
  )
}

/** A client whom a visitor has made with this address, and whom nobody has ever used. */
function unusedClient(email: string) {
  const user = userByEmail(email)
  const client = user && mayBeAnybody(user._id) && db.Clients.findOne({ userId: user._id })
  return client && !holdsSomething(client) ? client : undefined
}

/** Frees the address for whoever has read the link that was mailed there. */
export function removeUnused(email: string, proof: string) {
  const client = isProof(proof, email) ? unusedClient(email) : undefined
  if (client) removeClient(client)
}

/** Anybody can have signed up with somebody else's address: its owner gets a way to begin anew. */
export function mailNewStart(
  email: string,
  professionalId: string,
  product: { product?: string; addon?: string },
) {
  if (!unusedClient(email)) return
  const owner = ownerOf(professionalId)
  const path = checkoutPath(owner.personalData?.subdomain ?? '', { ...product, email, proof: proofOf(email) })
  offerNewStart(email, owner, path)
}
