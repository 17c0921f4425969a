import type { Audience, Client, FindFilters } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { teamOf, visibleClients } from '../../connection/rights'
import { db } from '../../store/store'
import { findClients, NO_EXAMPLE, NOT_ARCHIVED } from './clientQuery'
import { refuseMissing } from './missing'

const NOBODY: Selector = { _id: { $in: [] } }

/** Screens know a tag by its id or by its name. */
const byTags = (teamId: string, tags: readonly string[], andOr: 'and' | 'or'): Selector => {
  if (!tags.length) return NOBODY
  const known = db.Tags.find({ _id: { $in: tags }, professionalId: teamId })
  const names = tags.map(tag => known.find(({ _id }) => _id === tag)?.name ?? tag)
  return { tags: andOr === 'and' ? { $all: names } : { $in: names } }
}

/** Examples are meant only by their names. */
export const meantSelector = (teamId: string, audience: Audience): Selector => {
  if ('clients' in audience) return { _id: { $in: audience.clients } }
  if ('allBut' in audience) return { _id: { $nin: audience.allBut }, ...NO_EXAMPLE }
  return { ...byTags(teamId, audience.tags, audience.andOr), ...NO_EXAMPLE }
}

/** Who there is of an audience: only the caller's own clients, and no archived ones, whoever was named. */
export const presentClients = (caller: Caller, audience: Audience): readonly Client[] =>
  db.Clients.find({ $and: [visibleClients(caller), NOT_ARCHIVED, meantSelector(teamOf(caller), audience)] })

const somebody = (clients: readonly Client[]) =>
  clients.length
    ? clients
    : refuse('nobodyReached', 'Así no le llega a nadie. Vuelve a elegir a las personas.')

/**
 * For whom something is done that several clients are meant for: whoever was picked by name is among them, or it is refused.
 * What goes to a whole audience answers how many they are, so that one who has left does not hold back sixty; where the page
 * names whom it has found in one, nobody was `picked`.
 */
export function meantClients(
  caller: Caller,
  audience: Audience,
  isPossible: (client: Client) => boolean = () => true,
  picked = 'clients' in audience ? audience.clients : [],
) {
  const clients = presentClients(caller, audience).filter(isPossible)
  refuseMissing(
    picked,
    clients.map(({ _id }) => _id),
  )
  return somebody(clients)
}

/** All that the client list would show, but for the excluded ones. */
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
 * Whom a bulk action is for: the ticked clients, or all that the list would show. The page tells whom it has announced, since
 * others may have been added meanwhile.
 */
export function selectedClients(caller: Caller, { _clients, _allClients, _findFilters }: Selection) {
  if (!_allClients) return meantClients(caller, { clients: [..._clients] })
  if (!_findFilters) return refuse('nobodyNamed', 'Vuelve a elegir a las personas y repite la acción.')
  const announced = new Set(_clients)
  const listed = listedClients(caller, _findFilters)
  return somebody(announced.size ? listed.filter(({ _id }) => announced.has(_id)) : listed)
}
