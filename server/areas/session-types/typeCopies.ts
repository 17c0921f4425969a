import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import { copyType } from '@/both/sessionTypeRules'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { teamOf } from '../../rights/rights'
import { db } from '../../store/store'

/**
 * Returns a copy of a session type, to be stored in a session or another document. Also finds deleted types: when a
 * user copies an old session, the new session has the same type.
 */
export function copyOfType(caller: Caller, typeId: string): SessionTypeCopy {
  return copyType(db.SessionTypes.findOne({ _id: typeId, team: teamOf(caller) }) ?? refuse('notFound'))
}

/** Returns current copies of the chosen session types, without deleted ones. */
export function copiesOfTypes(caller: Caller, chosen: readonly SessionTypeCopy[] = []) {
  const types = chosen
    .map(({ _id }) => copyOfType(caller, _id))
    .filter(({ _id }) => !db.SessionTypes.findOne(_id)?.removed)
  return types.length ? types : undefined
}
