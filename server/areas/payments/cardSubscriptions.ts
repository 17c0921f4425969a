/** Stores the subscriptions of clients, in place of a card provider. `subscriptions/billing.ts` charges them. */
import { monthsAfter } from '@/both/days'
import { randomId } from '@/both/ids'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { dayIn, laterOnClock } from '../../time/timeZones'
import { openCardInvoice } from './cardInvoices'
import type { CardSubscription } from '../../store/serverTables'

/** Adds months to a time. The time of day stays the same in `zone`. */
export const laterByMonths = (moment: Date, months: number, zone: string) => {
  const day = dayIn(zone, moment)
  return laterOnClock(moment, Date.parse(monthsAfter(day, months)) - Date.parse(day), zone)
}

/** Returns the end of the next period, which begins at `paidUntil`. */
export function endOfNextPeriod({
  since,
  months,
  paidUntil,
  zone = 'UTC',
}: Pick<CardSubscription, 'since' | 'months' | 'paidUntil' | 'zone'>) {
  for (let count = months; ; count += months) {
    const end = laterByMonths(since, count, zone)
    if (end > paidUntil) return end
  }
}

/** Creates a subscription and returns its id. Call it inside a transaction. */
export function createCardSubscription(wanted: Omit<CardSubscription, '_id' | 'endsThen' | 'since'>) {
  const subscription = { ...wanted, _id: `sub_${randomId()}`, since: wanted.paidUntil, endsThen: false }
  return db.CardSubscriptions.insert(subscription)
}

/** Returns a subscription of an account, or throws. */
export const cardSubscription = (account: string | undefined, id: string | undefined) =>
  db.CardSubscriptions.findOne({ _id: id ?? '', account }) ??
  refuse('noSubscription', 'La plataforma de pagos no encuentra esta suscripción.')

/**
 * Stops the renewals of a subscription. Returns the end of the paid period, or the last time to pay if the period is
 * unpaid. Call it inside a transaction.
 */
export function cancelCardSubscription(account: string | undefined, id: string) {
  const { paidUntil, payBy = paidUntil } = cardSubscription(account, id)
  db.CardSubscriptions.change(id, draft => (draft.endsThen = true))
  return openCardInvoice(id) ? payBy : paidUntil
}
