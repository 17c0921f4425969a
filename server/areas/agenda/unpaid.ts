import type { SessionVoucher } from '@/both/contract/vouchers'
import {
  isPaidOnItsDay,
  leftOf,
  voucherEnds,
  vouchersFor,
  vouchersOf,
  type Paid,
} from '@/both/sessionVouchers'
import { now, thisMinute } from '../../time/clock'
import { membersOf } from '../../connection/rights'
import { db } from '../../store/store'
import { nextPackOf } from '../vouchers'
import { waitingIn } from './paying'

const HELD = {
  fields: {
    'subscriptionData.sessionVouchers': 1,
    'subscriptionData.nextPacks': 1,
    'subscriptionData.plan_id': 1,
    'subscriptionData.cancel_at_period_end': 1,
    'subscriptionData.current_period_end': 1,
    'subscriptionData.status': 1,
  },
} as const

/**
 * Of these dates, the earliest first, those that no voucher will pay as things stand: neither one that the client has,
 * nor one that renews it.
 */
export function unpaidOf<Session extends Paid>(clientId: string, dates: readonly Session[]): Session[] {
  const held = db.Clients.findOne(clientId, HELD)?.subscriptionData
  const vouchers = held ? vouchersOf(held) : []
  const left = new Map(vouchers.map(voucher => [voucher.id, leftOf(voucher)]))
  const take = (key: string, sessions = 0) => {
    const rest = left.get(key) ?? sessions
    if (rest <= 0) return false
    left.set(key, rest - 1)
    return true
  }
  const takeNext = (voucher: SessionVoucher, session: Session) => {
    const next = nextPackOf(clientId, voucher, session)
    return !!next && !(next.since && next.since > session.date) && take(next.key, next.sessions)
  }
  const isPaid = (session: Session) =>
    vouchersFor(vouchers, session, now())
      .filter(voucher => isPaidOnItsDay(voucher, session))
      .sort((one, other) => voucherEnds(one) - voucherEnds(other))
      .some(({ id }) => take(id)) || vouchers.some(voucher => takeNext(voucher, session))
  return dates.filter(session => !isPaid(session))
}

/** The clients of a team who have a place in what is still to come for which no voucher will pay. */
export function clientsWithUnpaidDates(team: string) {
  const isAhead = { owner: { $in: membersOf(team) }, removed: { $ne: true }, date: { $gt: thisMinute() } }
  const sessions = db.LiveSessions.find(
    { ...isAhead, 'participantsLog.awaitsVoucher': true },
    { sort: { date: 1 } },
  )
  const dates = new Map<string, Paid[]>()
  for (const session of sessions)
    for (const clientId of waitingIn(session)) dates.set(clientId, [...(dates.get(clientId) ?? []), session])
  return [...dates].flatMap(([clientId, its]) => (unpaidOf(clientId, its).length ? clientId : []))
}
