import type { Professional, User } from '@/both/contract/core'
import { refuse } from '../../connection/refuse'
import { beforeCommit, db } from '../../store/store'
import { announceCrowd } from '../clients'
import { APART, calculatedClientsOfTeam, NOT_ARCHIVED } from '../sharing'

/** Whoever owns a business, and no member of a team. */
export const ownerOf = (professionalId: string): Professional =>
  db.Professionals.findOne({ _id: professionalId, 'subscriptionData.teamProfessional': null }) ??
  refuse('notFound', 'No hemos encontrado a este profesional.')

const countApart = (teamId: string) =>
  db.Clients.count({ 'subscriptionData.professionalId': teamId, ...NOT_ARCHIVED, ...APART })

/** How many more clients the business takes. No limit is set by nothing, and by a number below 0. */
function placesLeft({ _id, paymentsData }: Professional) {
  const { maxActiveClients: most = -1 } = paymentsData ?? {}
  if (most < 0) return Infinity
  const { activeClientsPay, activeClientsGuest } = calculatedClientsOfTeam(_id)
  return most - activeClientsPay - activeClientsGuest + countApart(_id)
}
/** A sign-up takes a place once its address is confirmed, or it has paid: else one visitor could take them all. */
export const hasPlaces = (owner: Professional) => placesLeft(owner) > 0

// Whoever has found a place at the sign-up is let in, though others may have taken it meanwhile.
beforeCommit(changes => {
  for (const { collection, before, after } of changes) {
    if (collection !== 'Users' || !(before as User | undefined)?.byVisitor || !after) continue
    const client = !(after as User).unconfirmed && db.Clients.findOne({ userId: after._id })
    const owner = client ? db.Professionals.findOne(client.subscriptionData.professionalId) : undefined
    if (client && owner && placesLeft(owner) < 0) announceCrowd(client, owner)
  }
})
