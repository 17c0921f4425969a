import type { LiveSession } from '@/both/contract/liveSessions'
import type { Paid } from '@/both/sessionVouchers'
import { thisMinute } from '../../time/clock'
import { membersOf } from '../../rights/rights'
import { db } from '../../store/store'
import { vouchersForSessions } from './vouchersForSessions'
import { sessionsAwaitingVoucher, clientsAwaitingVoucher } from './payWithVouchers'

/** Returns the client's sessions that no voucher will pay: neither a present voucher nor a future renewal. */
export function findUnpaidSessions(clientId: string): LiveSession[] {
  const waiting = sessionsAwaitingVoucher(clientId)
  const payers = vouchersForSessions(clientId, waiting)
  return waiting.filter(session => !payers.has(session))
}

/** Returns how many more sessions would be unpaid if the client also took part in the sessions `dates`. */
export function countNewlyUnpaid(clientId: string, dates: readonly Paid[]) {
  const all = [...sessionsAwaitingVoucher(clientId), ...dates]
  return all.length - vouchersForSessions(clientId, all).size - findUnpaidSessions(clientId).length
}

/**
 * Returns how a place would be paid: by a present voucher (`voucher` is its name), by the next voucher (`isOfNext`), or
 * not at all.
 */
export function findPayment(session: Paid, clientId: string) {
  const place = { date: session.date, categorySession: session.categorySession }
  const payer = vouchersForSessions(clientId, [...sessionsAwaitingVoucher(clientId), place]).get(place)
  if (payer && !payer.comesAt) return { voucher: payer.name ?? '', isOfNext: false }
  return { isOfNext: !countNewlyUnpaid(clientId, [place]) }
}

/** Returns the clients of a team who have a place in a future session that no voucher will pay. */
export function clientsWithUnpaidDates(team: string) {
  const isAhead = { owner: { $in: membersOf(team) }, removed: { $ne: true }, date: { $gt: thisMinute() } }
  const sessions = db.LiveSessions.find({ ...isAhead, 'participantsLog.awaitsVoucher': true })
  const unpaid = [...new Set(sessions.flatMap(clientsAwaitingVoucher))]
  return unpaid.filter(clientId => findUnpaidSessions(clientId).some(({ date }) => date > thisMinute()))
}
