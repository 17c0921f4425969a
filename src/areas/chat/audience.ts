import type { PublicationArgs } from '@/both/contract'
import { Clients } from '@/collections'
import { withSubscription } from '@/core/connection'
import { professional } from '@/core/whoAmI'
import { clientFilter, type NamedPeople } from '@/areas/sharing'

/** The audience of a message to many clients. */
export interface Audience {
  whom: 'assigned' | 'all' | 'collab' | 'tags'
  member?: string
  tags: string[]
  andOr: 'and' | 'or'
}

const MOST_CLIENTS = 20_000

/**
 * Returns the arguments for a subscription to the clients of the audience, sorted by name, with their total number.
 * Returns undefined if the audience is incomplete.
 */
export const audienceArgs = (
  { whom, member, tags, andOr }: Audience,
  limit = 1,
  search = '',
): PublicationArgs<'clientsAssigned'> | undefined => {
  if (whom === 'all') return [limit, search, null, null, clientFilter()]
  if (whom === 'tags') return tags.length ? [limit, search, [...tags], andOr, clientFilter()] : undefined
  const carer = whom === 'assigned' ? professional.value?._id : member
  return carer ? [limit, search, null, null, { ...clientFilter(), professional: carer }] : undefined
}

/** Returns the ids of the clients who get the message. With `allBut`, `people` are the clients who do not get it. */
export const receiverIds = async (audience: Audience, { allBut, people }: NamedPeople) => {
  const named = people.map(({ _id }) => _id)
  if (!allBut) return named
  const all = audienceArgs(audience, MOST_CLIENTS)
  const excluded = new Set(named)
  const idsIn = (ids: readonly string[]) => ids.filter(id => !excluded.has(id))
  return all
    ? withSubscription('clientsAssigned', all, found => idsIn(found.find(Clients).map(({ _id }) => _id)))
    : []
}
