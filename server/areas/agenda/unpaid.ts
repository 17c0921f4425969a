import type { LiveSession } from '@/both/contract/liveSessions'
import type { Paid } from '@/both/sessionVouchers'
import { thisMinute } from '../../time/clock'
import { membersOf } from '../../connection/rights'
import { db } from '../../store/store'
import { payersOf } from './payers'
import { waitingDates, waitingIn } from './paying'

/** The dates of a client's that no voucher will pay as things stand: neither one that is there, nor one that renews it. */
export function unpaidDates(clientId: string): LiveSession[] {
  const waiting = waitingDates(clientId)
  const payers = payersOf(clientId, waiting)
  return waiting.filter(session => !payers.has(session))
}

/** How many dates more no voucher would pay, if the client had a place in these as well. */
export function newlyUnpaid(clientId: string, dates: readonly Paid[]) {
  const all = [...waitingDates(clientId), ...dates]
  return all.length - payersOf(clientId, all).size - unpaidDates(clientId).length
}

/** What a place would cost somebody: a session of a voucher, one of the next pack, or nothing for now. */
export function priceOf(session: Paid, clientId: string) {
  const place = { date: session.date, categorySession: session.categorySession }
  const payer = payersOf(clientId, [...waitingDates(clientId), place]).get(place)
  if (payer && !payer.comesAt) return { voucher: payer.name ?? '', isOfNext: false }
  return { isOfNext: !newlyUnpaid(clientId, [place]) }
}

/** The clients of a team who have a place in what is still to come for which no voucher will pay. */
export function clientsWithUnpaidDates(team: string) {
  const isAhead = { owner: { $in: membersOf(team) }, removed: { $ne: true }, date: { $gt: thisMinute() } }
  const sessions = db.LiveSessions.find({ ...isAhead, 'participantsLog.awaitsVoucher': true })
  const unpaid = [...new Set(sessions.flatMap(waitingIn))]
  return unpaid.filter(clientId => unpaidDates(clientId).some(({ date }) => date > thisMinute()))
}
