/** Finds the clients for whom a bulk action is done. */
import type { Audience, Client, FindFilters } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { teamOf, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { findClients, NO_EXAMPLE, NOT_ARCHIVED } from './clientQuery'
import { checkAllReached } from './missingClients'

const NOBODY: Selector = { _id: { $in: [] } }

/** Selects clients by tags. Some screens send the ids of the tags, others their names. */
const byTags = (teamId: string, tags: readonly string[], andOr: 'and' | 'or'): Selector => {
  if (!tags.length) return NOBODY
  const known = db.Tags.find({ _id: { $in: tags }, professionalId: teamId })
  const names = tags.map(tag => known.find(({ _id }) => _id === tag)?.name ?? tag)
  return { tags: andOr === 'and' ? { $all: names } : { $in: names } }
}

/** Selects the clients of an audience. Sample clients are only selected by their ids. */
export const audienceSelector = (teamId: string, audience: Audience): Selector => {
  if ('clients' in audience) return { _id: { $in: audience.clients } }
  if ('allBut' in audience) return { _id: { $nin: audience.allBut }, ...NO_EXAMPLE }
  return { ...byTags(teamId, audience.tags, audience.andOr), ...NO_EXAMPLE }
}

/** Returns the clients of an audience whom the caller may see, without archived ones. */
export const presentClients = (caller: Caller, audience: Audience): readonly Client[] =>
  db.Clients.find({
    $and: [visibleClients(caller), NOT_ARCHIVED, audienceSelector(teamOf(caller), audience)],
  })

const refuseNobody = (clients: readonly Client[]) => (clients.length ? clients : refuse('nobodyReached'))

/**
 * Returns the clients of an audience for whom `isPossible` returns true. Throws if there are none, or if one of the
 * `picked` clients is missing. `picked`: the clients whom the user has chosen one by one. Default: `audience.clients`.
 */
export function selectAudience(
  caller: Caller,
  audience: Audience,
  isPossible: (client: Client) => boolean = () => true,
  picked = 'clients' in audience ? audience.clients : [],
) {
  const clients = presentClients(caller, audience).filter(isPossible)
  checkAllReached(
    picked,
    clients.map(({ _id }) => _id),
  )
  return refuseNobody(clients)
}

/** Returns all clients that the client list would show, except the excluded ones. */
export function listedClients(caller: Caller, filters: FindFilters) {
  const excluded = new Set(filters._excludedClients)
  const found = findClients(caller, {
    search: filters._searchClients,
    tags: filters._filterTags,
    andOr: filters._andOrTags,
    filter: filters._filter,
  })
  return found.filter(({ _id }) => !excluded.has(_id))
}

interface Selection {
  _clients: readonly string[]
  _allClients: boolean
  _findFilters?: FindFilters
}

/**
 * Returns the clients for a bulk action: the selected clients or, with `_allClients`, all clients that the list shows.
 * If `_clients` contains the clients that the list showed when the user confirmed the action, clients who were added
 * later are left out.
 */
export function selectedClients(caller: Caller, { _clients, _allClients, _findFilters }: Selection) {
  if (!_allClients) return selectAudience(caller, { clients: [..._clients] })
  if (!_findFilters) return refuse('nobodyNamed')
  const announced = new Set(_clients)
  const listed = listedClients(caller, _findFilters)
  return refuseNobody(announced.size ? listed.filter(({ _id }) => announced.has(_id)) : listed)
}
