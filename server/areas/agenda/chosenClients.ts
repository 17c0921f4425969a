import type { Audience } from '@/both/contract/clients'
import type { Caller } from '../../rights/caller'
import { teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { audienceSelector, presentClients, checkAllReached } from '../sharing'

interface ClientChoice {
  clients?: readonly string[]
  /** If true, everybody takes part except `clients`. */
  allBut?: boolean
  /** If given, clients with one of these tags take part, instead of `clients`. */
  tags?: readonly string[]
}

/**
 * Returns the ids of the chosen clients. `before`: the participants before the change. The chosen ones can stay even if
 * the caller does not look after them.
 */
export function findChosenClients(
  caller: Caller,
  { clients = [], allBut, tags = [] }: ClientChoice,
  before: readonly string[] = [],
) {
  const byNameOrTag: Audience = tags.length ? { tags: [...tags], andOr: 'or' } : { clients: [...clients] }
  const audience = allBut ? { allBut: [...clients] } : byNameOrTag
  const staying = db.Clients.find({
    $and: [{ _id: { $in: [...before] } }, audienceSelector(teamOf(caller), audience)],
  })
  return [...new Set([...presentClients(caller, audience), ...staying].map(({ _id }) => _id))]
}

/**
 * Like `findChosenClients`, but throws if a chosen client is missing, for example because the client was deleted. Does
 * not throw for clients in `participantsAtStart`, the participants when the user began to edit.
 */
export function checkChosenClients(
  caller: Caller,
  chosen: ClientChoice,
  before: readonly string[] = [],
  participantsAtStart = before,
) {
  // Clients who have booked since then keep their places anyway. They must not get the other dates of the series.
  const staying = before.filter(id => participantsAtStart.includes(id))
  const clientIds = findChosenClients(caller, chosen, staying)
  const { clients = [], allBut, tags } = chosen
  if (!allBut && !tags?.length) checkAllReached(clients, [...clientIds, ...participantsAtStart])
  return clientIds
}
