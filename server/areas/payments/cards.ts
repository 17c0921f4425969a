import type { Coupon } from '@/both/contract/products'
import { monthsAfter } from '@/both/days'
import { randomId } from '@/both/ids'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { dayIn, laterOnClock } from '../../timeZones'
import type { CardCharge } from './ledger'

/** What a card does each time that money is taken from it. */
export type CardOutcome = CardCharge['status']

/** A discount on what a subscription costs, from a moment on. */
interface CardDiscount {
  coupon: Coupon
  start: Date
  /** Without an end it goes on, or for a coupon of one payment until there was one. */
  end?: Date
}

/** What is charged for a plan; amounts in cents. */
export interface CardPrice {
  plan: string
  amount: number
  /** In place of the amount, for the next payment alone. */
  next?: number
  currency: string
  /** Between two payments. */
  months: number
}

/** A subscription as the card provider's double keeps it, on the connected account of one professional. */
export interface CardSubscription extends CardPrice {
  _id: string
  account: string
  customer: string
  card: CardOutcome
  /** The client has changed to a plan whose sessions come with its first payment. */
  owesSessions?: boolean
  discount?: CardDiscount
  /** Periods are reckoned from here: who began on the 31st pays on the last of shorter months. */
  since: Date
  /** Where the days of its periods are counted; older ones go by Greenwich. */
  zone?: string
  /** The end of the period that is paid for, and how long it was when it was paid. */
  paidUntil: Date
  paidMonths?: number
  endsThen: boolean
}

const laterByMonths = (moment: Date, months: number, zone: string) => {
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

/** Nothing more is charged once the paid period is over. Gives its end. */
export function cancelCardSubscription(account: string | undefined, id: string) {
  const { paidUntil } = cardSubscription(account, id)
  db.CardSubscriptions.change(id, draft => (draft.endsThen = true))
  return paidUntil
}
