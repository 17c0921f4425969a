import { monthsAfter } from '@/both/days'
import { randomId } from '@/both/ids'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { dayIn, laterOnClock } from '../../time/timeZones'
import { openCardInvoice } from './cardInvoices'
import type { CardSubscription } from '../../store/serverTables'

export const laterByMonths = (moment: Date, months: number, zone: string) => {
  const day = dayIn(zone, moment)
  return laterOnClock(moment, Date.parse(monthsAfter(day, months)) - Date.parse(day), zone)
}

/** When the period ends that follows on the paid one. */
export function endOfNext({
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

/** Belongs into a transaction, as everything here. Gives the id of the subscription. */
export function createCardSubscription(wanted: Omit<CardSubscription, '_id' | 'endsThen' | 'since'>) {
  const subscription = { ...wanted, _id: `sub_${randomId()}`, since: wanted.paidUntil, endsThen: false }
  return db.CardSubscriptions.insert(subscription)
}

export const cardSubscription = (account: string | undefined, id: string | undefined) =>
  db.CardSubscriptions.findOne({ _id: id ?? '', account }) ??
  refuse('noSubscription', 'La plataforma de pagos no encuentra esta suscripción.')

/** Nothing more is charged once the paid period is over. Gives its end, or how long it can still be paid. */
export function cancelCardSubscription(account: string | undefined, id: string) {
  const { paidUntil, payBy = paidUntil } = cardSubscription(account, id)
  db.CardSubscriptions.change(id, draft => (draft.endsThen = true))
  return openCardInvoice(id) ? payBy : paidUntil
}
