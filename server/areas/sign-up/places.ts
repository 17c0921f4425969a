import type { Professional } from '@/both/contract/core'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { calculatedClientsOfTeam } from '../sharing'

/** Whoever owns a business, and no member of a team. */
export const ownerOf = (professionalId: string): Professional =>
  db.Professionals.findOne({ _id: professionalId, 'subscriptionData.teamProfessional': null }) ??
  refuse('notFound', 'No hemos encontrado a este profesional.')

/** No limit is set by nothing, and by a number below 0. */
export function hasPlaces({ _id, paymentsData }: Professional) {
  const { maxActiveClients: most = -1 } = paymentsData ?? {}
  if (most < 0) return true
  const { activeClientsPay, activeClientsGuest } = calculatedClientsOfTeam(_id)
  return activeClientsPay + activeClientsGuest < most
}
