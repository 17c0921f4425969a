/**
 * When a trainer plans something for a client who has paid but whose service has not started, the page asks whether to
 * start the service now. The question only appears in the browser window in which the trainer has planned it.
 * `StartOffers` contains the open questions, by client id. `page: null` means that the trainer has chosen to start the
 * service later, and is not asked again.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import { waitsForService } from '@/both/clientSubscription'
import { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { pageIdOf, currentPage } from '../../connection/currentPage'
import { definePublications } from '../../connection/publications'
import { OF_CLIENTS } from '../../rights/readable'
import { managedClient } from '../../rights/rights'
import type { StartOffer } from '../../store/serverTables'
import { db, type ChangeOf } from '../../store/store'

export const methods = defineMethods({
  leaveServicesWaiting(caller, clientIds) {
    const waitingClients = clientIds.map(id => managedClient(caller, id)).filter(isWaiting)
    for (const { _id } of waitingClients) saveOffer({ _id, page: null })
  },
})

export const publications = definePublications({
  servicesToBegin(caller) {
    const offers = db.StartOffers.find({ page: pageIdOf(caller.connection) })
    const ids = offers.map(({ _id }) => _id)
    return { Clients: db.Clients.find({ _id: { $in: ids } }, OF_CLIENTS.inMenus(caller)) }
  },
})

const isOpenEvent = ({ type, completed, removed }: CalEvent) =>
  !completed && !removed && type !== 'archiveClient'

/** Returns the ids of documents, nutrition plans and open forms that a client has outside the calendar. */
const givenItemIds = ({ documents = [], nutrition, personalData }: Client) => [
  ...documents,
  ...(nutrition?.plan ?? []).map(({ _id }) => _id),
  ...(personalData.forms ?? []).flatMap(({ id, formCompleted }) => (formCompleted ? [] : (id ?? []))),
]
const hasMore = (before: readonly string[], after: readonly string[]) =>
  after.some(one => !before.includes(one))

type Giving = ChangeOf<'CalEvents' | 'CalEventsNutrition' | 'Reminders' | 'Clients'>

/** Returns the ids of the clients to whom a change gives something new, such as an event or a document. */
function clientsWithNewItems({ collection, before, after }: Giving): readonly string[] {
  if (!after) return []
  if (collection === 'CalEvents')
    return isOpenEvent(after) && !(before && isOpenEvent(before)) ? [after.clientId] : []
  if (collection === 'CalEventsNutrition') return before ? [] : [after.clientId]
  if (collection === 'Reminders')
    return after.participants?.filter(id => !before?.participants?.includes(id)) ?? []
  return before && hasMore(givenItemIds(before), givenItemIds(after)) ? [after._id] : []
}

const isWaiting = (client?: Pick<Client, 'subscriptionData'>) =>
  !!client && !client.subscriptionData.archived && waitsForService(client.subscriptionData)

const saveOffer = (offer: StartOffer) => {
  db.StartOffers.remove(offer._id)
  db.StartOffers.insert(offer)
}

/** Asks whether to start the service of clients who get something new, and deletes questions that are outdated. */
export function updateStartOffers(changes: readonly Giving[]) {
  const page = currentPage()
  const clientIds = page ? new Set(changes.flatMap(clientsWithNewItems)) : []
  for (const _id of clientIds) {
    const isPostponed = db.StartOffers.findOne(_id)?.page === null
    if (isWaiting(db.Clients.findOne(_id)) && !isPostponed && new Caller(page!).role === 'professional')
      saveOffer({ _id, page: pageIdOf(page!) })
  }
  for (const { collection, before, after } of changes) {
    // Deletes the question whether to start the service, because the service has started or the client has lost the
    // plan. After the next purchase, the page may ask again.
    if (collection === 'Clients' && isWaiting(before) && !isWaiting(after)) db.StartOffers.remove(before!._id)
  }
}
