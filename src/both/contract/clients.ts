import { z } from 'zod'
import { ORDERS, STATUS_FILTERS } from '../clientFilters'
import { clientShape } from './core'
import { done, id, method, publication, text, type Shape } from './define'

const search = text(200).nullish()
/** Tag names, or with `tagsNames` unset the ids of tags. */
const tags = z.array(text(200)).nullish()
const andOr = z.enum(['and', 'or']).nullish()

export const clientFilter = z.object({
  /** Assigned to somebody (true), to nobody (false), archived (null), or all that are not archived. */
  asignated: z.boolean().nullable().optional(),
  tagsNames: z.boolean().optional(),
  orderBy: z.enum(ORDERS).optional(),
  order: z.union([z.literal(1), z.literal(-1)]).optional(),
  status: z.array(z.enum(STATUS_FILTERS)).optional(),
  /** Who looks after the clients. */
  professional: id.optional(),
})
export type ClientFilter = Shape<typeof clientFilter>

/** Every client that the list would show, to its very end, but for the excluded ones. */
const findFilters = z.object({
  _excludedClients: z.array(id).nullish(),
  _searchClients: search,
  _filterTags: tags,
  _andOrTags: andOr,
  _filter: clientFilter.nullish(),
})
export type FindFilters = Shape<typeof findFilters>

const archivedClient = clientShape.pick({
  _id: true,
  imgId: true,
  personalData: true,
  subscriptionData: true,
})
export type ArchivedClient = Shape<typeof archivedClient>

export const methods = {
  getClientArchived: method([], z.array(archivedClient)),
  archiveClient: method([z.object({ clientId: id })], done),
  reactivateClient: method([id], done),
  deleteClient: method([id], done),
  /** The subscription, the account that it was sold on, and the word for who cancels. */
  stripeCancelSubscription: method([text(100), text(100).nullish(), text(100)], done),
  addMultiTagsClient: method(
    [
      z.object({
        _inputTags: z.array(text(100)),
        _clientList: z.array(id),
        overWriteTags: z.boolean(),
        _allClients: z.boolean(),
        forAutomation: z.boolean(),
        _findFilters: findFilters,
      }),
    ],
    done,
  ),
  assignClientToCollaborator: method(
    [
      z.object({
        _collaborator: id,
        _clients: z.array(id),
        _profId: id,
        _allClients: z.boolean(),
        _findFilters: findFilters,
      }),
    ],
    done,
  ),
  /** The newest version of the phone app. */
  checkVersion: method([], z.string()),
}

export const publications = {
  /** One page of the clients that match, in the wanted order, and how many match altogether. */
  clientsAssigned: publication(
    [z.number().int().positive().nullish(), search, tags, andOr, clientFilter.nullish()],
    ['Clients'],
    ['clientsAllCount'],
  ),
  /** How many clients and invitations there are at all, and how many clients wait for somebody, are archived, and are looked after by the caller. */
  clientCounts: publication([], [], ['everyone', 'pending', 'archived', 'own']),
  allGuests: publication([z.enum(['client', 'collaborator'])], ['Guests']),
}
