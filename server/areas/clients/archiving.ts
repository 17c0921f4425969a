import type { Client } from '@/both/contract/clients'
import { now } from '../../clock'
import { cancel } from '../../dueWork'
import { db } from '../../store/store'

/** Whoever pays has to be asked about before. */
export function archive({ _id }: Pick<Client, '_id'>) {
  cancel('archiveClient', _id)
  db.Clients.change(_id, ({ subscriptionData }) =>
    Object.assign(subscriptionData, { archived: true, archivedAt: now() }),
  )
}
