import { db } from '../../store/store'
import { renewMark } from '../chat'

/** Whoever looks after a client no more keeps no mark of what the client has written. */
export function changeCarers(clientId: string, edit: (carers: readonly string[]) => readonly string[]) {
  const before = db.Clients.findOne(clientId)!.subscriptionData.collaboratorId ?? []
  const after = [...new Set(edit(before))]
  db.Clients.change(clientId, ({ subscriptionData }) => (subscriptionData.collaboratorId = after))
  for (const id of before) if (!after.includes(id)) renewMark(id)
}

export const addCarers = (clientId: string, memberIds: readonly string[]) =>
  changeCarers(clientId, carers => [...carers, ...memberIds])
