import { paysOn } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { now } from '../../time/clock'
import { cancel } from '../../work/dueWork'
import { db } from '../../store/store'
import { zoneOf } from '../../time/timeZones'
import { archivingDate } from '../programs'
import { markDone, onItsTime } from '../tasks'

/** Whoever pays has to be asked about before. */
export function archive({ _id }: Pick<Client, '_id'>) {
  cancel('archiveClient', _id)
  db.Clients.change(_id, ({ subscriptionData }) =>
    Object.assign(subscriptionData, { archived: true, archivedAt: now() }),
  )
}

/** Whoever has taken out a subscription since stays. */
onItsTime('archiveClient', {
  at: event => archivingDate(event, zoneOf(db.Clients.findOne(event.clientId)?.userId)),
  run({ _id, clientId }) {
    const client = db.Clients.findOne(clientId)!
    if (!paysOn(client.subscriptionData)) archive(client)
    markDone(_id)
  },
})
