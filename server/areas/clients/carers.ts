import { db } from '../../store/store'

export const changeCarers = (clientId: string, edit: (carers: readonly string[]) => readonly string[]) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.collaboratorId = [...new Set(edit(subscriptionData.collaboratorId ?? []))]
  })

export const addCarers = (clientId: string, memberIds: readonly string[]) =>
  changeCarers(clientId, carers => [...carers, ...memberIds])
