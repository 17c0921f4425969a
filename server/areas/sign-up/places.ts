import type { Professional } from '@/both/contract/core'
import { refuse } from '../../rights/refuse'
import { db, type ChangeOf } from '../../store/store'
import { announceTooManyClients } from '../clients'
import { APART, calculatedClientsOfTeam, NOT_ARCHIVED } from '../sharing'

/** Returns the owner of a business, or throws. Other members of a team are not found. */
export const ownerOf = (professionalId: string): Professional =>
  db.Professionals.findOne({ _id: professionalId, 'subscriptionData.teamProfessional': null }) ??
  refuse('notFound')

const countApart = (teamId: string) =>
  db.Clients.count({ 'subscriptionData.professionalId': teamId, ...NOT_ARCHIVED, ...APART })

/**
 * Returns how many more clients the business accepts. If `maxActiveClients` is missing or negative, there is no limit.
 */
function placesLeft({ _id, paymentsData }: Professional) {
  const { maxActiveClients: limit = -1 } = paymentsData ?? {}
  if (limit < 0) return Infinity
  const { activeClientsPay, activeClientsGuest } = calculatedClientsOfTeam(_id)
  return limit - activeClientsPay - activeClientsGuest + countApart(_id)
}
/**
 * Whether the business accepts another client. Ignores clients who have neither confirmed their email address nor paid,
 * because otherwise one visitor could use up the limit.
 */
export const hasPlaces = (owner: Professional) => placesLeft(owner) > 0

/**
 * Mails the owner if a client confirms the email address after the business has reached its limit of clients. The
 * client stays.
 */
export function tellOfTooManyClients(changes: readonly ChangeOf<'Users'>[]) {
  for (const { before, after } of changes) {
    if (!before?.byVisitor || !after) continue
    const client = !after.unconfirmed && db.Clients.findOne({ userId: after._id })
    const owner = client ? db.Professionals.findOne(client.subscriptionData.professionalId) : undefined
    if (client && owner && placesLeft(owner) < 0) announceTooManyClients(client, owner)
  }
}
