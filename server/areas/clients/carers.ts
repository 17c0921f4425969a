import { db } from '../../store/store'

type Edit = (carers: readonly string[]) => readonly string[]
export const changeCarers = (clientId: string, edit: Edit) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.collaboratorId = [...new Set(edit(subscriptionData.collaboratorId ?? []))]
  })

export const addCarers = (clientId: string, memberIds: readonly string[]) =>
  changeCarers(clientId, carers => [...carers, ...memberIds])

/** Assigns team members by hand. From then on, the client counts as known to the team. */
export function assignCarers(clientId: string, edit: Edit) {
  changeCarers(clientId, edit)
  db.Clients.change(clientId, ({ subscriptionData }) => (subscriptionData.isAssigned = true))
}
