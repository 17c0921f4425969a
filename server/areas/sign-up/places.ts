import type { Professional, User } from '@/both/contract/core'
import { refuse } from '../../connection/refuse'
import { beforeCommit, db } from '../../store/store'
import { announceCrowd } from '../clients'
import { APART, calculatedClientsOfTeam, NOT_ARCHIVED } from '../sharing'

/** Returns the owner of a business, or throws. Other members of a team are not found. */
export const ownerOf = (professionalId: string): Professional =>
  db.Professionals.findOne({ _id: professionalId, 'subscriptionData.teamProfessional': null }) ??
  refuse('notFound', 'No hemos encontrado a este profesional.')

const countApart = (teamId: string) =>
  db.Clients.count({ 'subscriptionData.professionalId': teamId, ...NOT_ARCHIVED, ...APART })

/** Returns how many more clients the business accepts. If no limit is set, or a negative one, there is none. */
function placesLeft({ _id, paymentsData }: Professional) {
  const { maxActiveClients: most = -1 } = paymentsData ?? {}
  if (most < 0) return Infinity
  const { activeClientsPay, activeClientsGuest } = calculatedClientsOfTeam(_id)
  return most - activeClientsPay - activeClientsGuest + countApart(_id)
}
/**
 * Clients who have neither confirmed their email address nor paid do not count. Otherwise one visitor could take all
 * places.
 */
export const hasPlaces = (owner: Professional) => placesLeft(owner) > 0

// If others have taken the last place before a client confirms the email address, the client stays, and the owner is
// told.
beforeCommit(changes => {
  for (const { collection, before, after } of changes) {
    if (collection !== 'Users' || !(before as User | undefined)?.byVisitor || !after) continue
    const client = !(after as User).unconfirmed && db.Clients.findOne({ userId: after._id })
    const owner = client ? db.Professionals.findOne(client.subscriptionData.professionalId) : undefined
    if (client && owner && placesLeft(owner) < 0) announceCrowd(client, owner)
  }
})
