import { db } from '../../store/store'

type Edit = (carers: readonly string[]) => readonly string[]
export const changeCarers = (clientId: string, edit: Edit) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.collaboratorId = [...new Set(edit(subscriptionData.collaboratorId ?? []))]
  })

export const addCarers = (clientId: string, memberIds: readonly string[]) =>
  changeCarers(clientId, carers => [...carers, ...memberIds])

/** Assigns team members to a client by hand. The client is then no longer marked as unconfirmed (`isApart`). */
export function assignCarers(clientId: string, edit: Edit) {
  changeCarers(clientId, edit)
  db.Clients.change(clientId, ({ subscriptionData }) => (subscriptionData.isAssigned = true))
}
