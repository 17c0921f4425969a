import type { LiveSession } from '@/both/contract/liveSessions'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { permitted } from '../../rights/rights'
import { db } from '../../store/store'

const usedSessionsIn = ({ participantsLog = [] }: LiveSession) =>
  new Set(participantsLog.flatMap(({ voucherId, redeemId }) => (voucherId ? (redeemId ?? []) : [])))

/**
 * Throws if the caller has no permission for a change of a past session. Call it after the change. `before`: the
 * session before the change. Moving a past session into the future needs the permission to offer sessions. Giving used
 * sessions back to their vouchers needs the permission for vouchers.
 */
export function permitPastChange(caller: Caller, before: LiveSession) {
  if (before.date > now()) return
  const after = db.LiveSessions.findOne(before._id)!
  const isToCome = after.date > now()
  if (isToCome) permitted(caller, 'accessSessions')
  const paid = usedSessionsIn(after)
  if ([...usedSessionsIn(before)].some(redeemId => isToCome || !paid.has(redeemId)))
    permitted(caller, 'accessPlanAndProducts')
}
