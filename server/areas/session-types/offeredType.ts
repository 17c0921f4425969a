import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { teamOf } from '../../connection/rights'
import { db } from '../../store/store'

/** The copy that an item keeps of one of the team's session types; of a deleted one, too: copies of items have it. */
export function offeredType(caller: Caller, typeId: string): SessionTypeCopy {
  const type = db.SessionTypes.findOne({ _id: typeId, team: teamOf(caller) })
  if (!type) return refuse('notFound', 'Este tipo de sesión ya no existe.')
  const { _id, name, color } = type
  return { _id, name, color }
}

/** The team's own, as they are now; those that were deleted meanwhile are left out. */
export function ownTypes(caller: Caller, chosen: readonly SessionTypeCopy[] = []) {
  const types = chosen
    .map(({ _id }) => offeredType(caller, _id))
    .filter(({ _id }) => !db.SessionTypes.findOne(_id)?.removed)
  return types.length ? types : undefined
}
