import type { LiveSession } from '@/both/contract/liveSessions'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { permitted } from '../../connection/rights'
import { db } from '../../store/store'

const paidIn = ({ participantsLog = [] }: LiveSession) =>
  new Set(participantsLog.flatMap(({ voucherId, redeemId }) => (voucherId ? (redeemId ?? []) : [])))

/**
 * To be called after a change of a session, with what it was before. To hold one once more takes the right to offer
 * sessions, and to give vouchers back what was held the right for vouchers.
 */
export function permitUndoing(caller: Caller, before: LiveSession) {
  if (before.date > now()) return
  const after = db.LiveSessions.findOne(before._id)!
  const isToCome = after.date > now()
  if (isToCome) permitted(caller, 'accessSessions')
  const paid = paidIn(after)
  if ([...paidIn(before)].some(redeemId => isToCome || !paid.has(redeemId)))
    permitted(caller, 'accessPlanAndProducts')
}
