import type { Audience } from '@/both/contract/clients'
import type { Caller } from '../../rights/caller'
import { presentClients, checkAllReached } from '../sharing'

interface ClientChoice {
  clients?: readonly string[]
  /** If true, everybody takes part except `clients`. */
  allBut?: boolean
  /** If given, clients with one of these tags take part, instead of `clients`. */
  tags?: readonly string[]
}

/**
 * Returns the ids of the chosen clients. `before`: the participants before the change. They can stay even if the caller
 * does not look after them.
 */
export function findChosenClients(
  caller: Caller,
  { clients = [], allBut, tags }: ClientChoice,
  before: readonly string[] = [],
) {
  const idsOf = (audience: Audience) => presentClients(caller, audience).map(({ _id }) => _id)
  if (allBut) return idsOf({ allBut: [...clients] })
  if (tags?.length) return idsOf({ tags: [...tags], andOr: 'or' })
  const clientIds = idsOf({ clients: [...clients] })
  const staying = clients.filter(id => before.includes(id) && !clientIds.includes(id))
  return [...clientIds, ...staying]
}

/**
 * Like `findChosenClients`, but throws if a chosen client is missing, for example because the client was deleted. Does
 * not throw for clients in `participantsAtStart`, the participants when the user began to edit.
 */
export function checkChosenClients(
  caller: Caller,
  chosen: ClientChoice,
  before?: readonly string[],
  participantsAtStart: readonly string[] = [],
) {
  const clientIds = findChosenClients(caller, chosen, before)
  const { clients = [], allBut, tags } = chosen
  if (!allBut && !tags?.length) checkAllReached(clients, [...clientIds, ...participantsAtStart])
  return clientIds
}
