/** Methods and publications for the list of clients, and for archiving and deleting clients. */
import { hasTimeLeft, willBeCharged } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { languageOf } from '@/both/people'
import { fieldPickerFor } from '@/both/query'
import { version } from '../../../package.json'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { OF_CLIENTS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import {
  managedClient,
  membersOf,
  permitted,
  professionalSide,
  teamMember,
  teamOf,
  visibleClients,
} from '../../rights/rights'
import { onDue } from '../../work/dueWork'
import { cancelFuturePlaces } from '../agenda'
import { stopRenewal } from '../payments'
import { defineBulkWork } from '../../work/bulkWork'
import { db } from '../../store/store'
import { recipientOf } from '../../mails/recipients'
import { textIn } from '../../texts'
import { archive, archiveAutomatically } from './archiving'
import { checkChosenTags, giveTags } from './automations'
import { assignCarers } from './carers'
import {
  APART,
  ARCHIVED,
  findClients,
  listedClients,
  NO_EXAMPLE,
  NOT_APART,
  NOT_ARCHIVED,
  selectedClients,
  UNASSIGNED,
} from '../sharing'
import { removeClient } from './clientRemoval'
import { withLink } from './newClients'
import { tellClosing, tellPlanNews } from './planMails'

const PAGE_SIZE = 20

export const methods = defineMethods({
  getClientArchived: caller => [
    ...db.Clients.find({ $and: [visibleClients(caller), ARCHIVED] }, OF_CLIENTS.inList(caller)),
  ],
  archiveClient(caller, { clientId }) {
    archive(closePlan(managedClient(caller, clientId), caller))
    cancelFuturePlaces(clientId)
  },
  reactivateClient(caller, clientId) {
    db.Clients.change(managedClient(caller, clientId)._id, ({ subscriptionData }) => {
      delete subscriptionData.archived
      delete subscriptionData.archivedAt
    })
  },
  deleteClient(caller, clientId) {
    removeClient(closePlan(managedClient(caller, clientId), caller))
  },
  findClientIds: (caller, _findFilters) => idsOf(listedClients(caller, _findFilters)),
  async addMultiTagsClient(caller, { _inputTags, _clientList, _allClients, _findFilters, overWriteTags }) {
    const clients = selectedClients(caller, { _clients: _clientList, _allClients, _findFilters })
    const presentTags = clients.flatMap(({ tags = [] }) => tags)
    const tags = checkChosenTags(caller, _inputTags, [], [...new Set(presentTags)])
    await tagging.run(caller.callId, { tags, overWriteTags }, idsOf(clients))
    return () => clients.length
  },
  async assignClientToCollaborator(caller, { _collaborator, _replaces, ...selection }) {
    const member = teamMember(teamOf(caller), _collaborator)
    const clients = selectedClients(caller, selection)
    // Pages that run an older version of the application send `true` instead of the trainers to replace. The new
    // trainer then replaces the trainer by whom the list is filtered or, without this filter, all trainers.
    const shown = selection._findFilters?._filter?.professional
    const membersToReplace = () => (shown ? [shown] : membersOf(teamOf(caller)))
    const leaving = _replaces === true ? membersToReplace() : _replaces || []
    await assigning.run(caller.callId, { memberId: member._id, leaving }, idsOf(clients))
    return () => clients.length
  },
  checkVersion: () => version,
})

const idsOf = (clients: readonly Client[]) => clients.map(({ _id }) => _id)

const tagging = defineBulkWork<{ tags: readonly string[]; overWriteTags?: boolean }, string>(
  'tagClients',
  ({ tags, overWriteTags }) =>
    clientId =>
      giveTags(clientId, tags, overWriteTags),
)
const assigning = defineBulkWork<{ memberId: string; leaving: readonly string[] }, string>(
  'assignToMember',
  ({ memberId, leaving }) =>
    clientId =>
      assignCarers(clientId, carers => [...carers.filter(id => !leaving.includes(id)), memberId]),
)

export const publications = definePublications({
  clientsAssigned(caller, limit, search, tags, andOr, filter) {
    const matching = findClients(caller, { search, tags, andOr, filter })
    const { pickFields } = fieldPickerFor(OF_CLIENTS.inList(caller).fields)
    return {
      Clients: matching.slice(0, limit ?? PAGE_SIZE).map(client => pickFields(client) as Client),
      counts: { clientsAllCount: matching.length },
    }
  },
  clientCounts(caller) {
    const own = professionalSide(caller)
    const count = (selector: object) => db.Clients.count({ $and: [visibleClients(caller), selector] })
    return {
      counts: {
        everyone: count(NO_EXAMPLE) + guestsOf(caller, 'client').length,
        pending: count({ ...UNASSIGNED, ...NO_EXAMPLE, ...NOT_APART }),
        apart: count({ ...NOT_ARCHIVED, ...APART }),
        archived: count(ARCHIVED),
        own: count({ ...NOT_ARCHIVED, ...NO_EXAMPLE, 'subscriptionData.collaboratorId': own._id }),
      },
    }
  },
  allGuests: (caller, type) => ({ Guests: guestsOf(caller, type).map(withLink) }),
})

/** Only the owner sees the invitations. */
const guestsOf = (caller: Caller, type: 'client' | 'collaborator') =>
  caller.role === 'professional' ? db.Guests.find({ professionalId: teamOf(caller), type }) : []

/**
 * Returns the word "client" or "trainer" for the user who cancels a plan, in the language of this user. If a plan is
 * canceled automatically, returns "trainer" in the language of the owner.
 */
const wordForCanceller = (client: Client, caller?: Caller) =>
  caller?.role === 'client'
    ? textIn(recipientOf(client).language, 'payments.resume.CLIENTWORD')
    : textIn(
        languageOf(caller?.professional ?? db.Professionals.findOne(client.subscriptionData.professionalId)),
        'clients.tableclients.TRAINER',
      )

/**
 * Cancels the renewal of a plan, which then lasts until the end of the paid period. If the client has canceled the
 * plan, the owner gets a mail. Otherwise, the client gets a mail.
 */
export function cancelPlan(client: Client, caller?: Caller) {
  stopRenewal(client, wordForCanceller(client, caller))
  if (!client.subscriptionData.cancel_at_period_end)
    tellPlanNews(client._id, 'ends', caller?.role === 'client')
}

function permitCancelling(caller: Caller, clientId: string) {
  // `seen` contains what the user saw of the client, such as the payments. Pages that run an older version of the
  // application do not send `seen`, and must cancel the subscription by a separate call first.
  if (!caller.seen.some(({ _id }) => _id === clientId)) refuse('stillPays')
  permitted(caller, 'accessPlanAndProducts')
}

/**
 * Ends the payments of a client who is about to be archived or deleted. If the paid period has not ended yet, the
 * client gets a mail.
 */
function closePlan(client: Client, caller?: Caller) {
  const { _id, subscriptionData } = client
  if (willBeCharged(subscriptionData)) {
    if (caller) permitCancelling(caller, _id)
    stopRenewal(client, wordForCanceller(client, caller))
  }
  if (!subscriptionData.archived && hasTimeLeft(subscriptionData, now())) tellClosing(_id)
  return client
}

/** Archives a client on the day that the team has planned. This also ends the client's payments. */
onDue<string>('archiveClient', (clientId, at) => {
  const client = db.Clients.findOne(clientId)
  if (client?.subscriptionData.archivedAt?.getTime() !== at.getTime()) return
  closePlan(client)
  archiveAutomatically(client)
})
