import type { Audience } from '@/both/contract/clients'
import type { Caller } from '../../connection/caller'
import { presentClients, refuseMissing } from '../sharing'

interface Chosen {
  clients?: readonly string[]
  /** `clients` are those who stay out. */
  allBut?: boolean
  /** Whoever has one of them, in place of `clients`. */
  tags?: readonly string[]
}

/** The ids of those who would take part. Who was in already need not be the caller's. */
export function meantToTakePart(
  caller: Caller,
  { clients = [], allBut, tags }: Chosen,
  before: readonly string[] = [],
) {
  const idsOf = (audience: Audience) => presentClients(caller, audience).map(({ _id }) => _id)
  if (allBut) return idsOf({ allBut: [...clients] })
  if (tags?.length) return idsOf({ tags: [...tags], andOr: 'or' })
  const meant = idsOf({ clients: [...clients] })
  const staying = clients.filter(id => before.includes(id) && !meant.includes(id))
  return [...meant, ...staying]
}

/** The same where it is saved. Of those with whom the editor began, nobody has to be there still. */
export function takingPart(
  caller: Caller,
  chosen: Chosen,
  before?: readonly string[],
  begunWith: readonly string[] = [],
) {
  const taking = meantToTakePart(caller, chosen, before)
  const { clients = [], allBut, tags } = chosen
  if (!allBut && !tags?.length) refuseMissing(clients, [...taking, ...begunWith])
  return taking
}
