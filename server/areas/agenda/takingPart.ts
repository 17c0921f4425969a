import type { Audience } from '@/both/contract/clients'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { meantClients } from '../sharing'

interface Chosen {
  clients?: readonly string[]
  /** `clients` are those who stay out. */
  allBut?: boolean
  /** Whoever has one of them, in place of `clients`. */
  tags?: readonly string[]
}

/** The ids of those who take part. Who was in already need not be the caller's. */
export function takingPart(
  caller: Caller,
  { clients = [], allBut, tags }: Chosen,
  before: readonly string[] = [],
) {
  const idsOf = (audience: Audience) => meantClients(caller, audience).map(({ _id }) => _id)
  if (allBut) return idsOf({ allBut: [...clients] })
  if (tags?.length) return idsOf({ tags: [...tags], andOr: 'or' })
  const meant = idsOf({ clients: [...clients] })
  const staying = clients.filter(id => before.includes(id) && !meant.includes(id))
  const taking = [...meant, ...staying]
  return taking.length || !clients.length ? taking : refuse('notFound', 'No hemos encontrado a este cliente.')
}
