import { limitedTo } from '@/both/chatLimits'
import { forMany } from '../../work/forMany'
import { db } from '../../store/store'

/** Puts the team's monthly limit in the place of each client's own; what was sent this month stays sent. */
export const limitingChats = forMany<number, string>('limitChats', limit => clientId => {
  const configChat = limitedTo(limit, db.Clients.findOne(clientId)?.subscriptionData.configChat)
  db.Clients.change(clientId, ({ subscriptionData }) => (subscriptionData.configChat = configChat))
})

export const clientsOf = (professionalId: string) =>
  db.Clients.find({ 'subscriptionData.professionalId': professionalId }, { fields: { _id: 1 } }).map(
    ({ _id }) => _id,
  )
