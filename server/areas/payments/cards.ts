import { randomId } from '@/both/ids'
import { now } from '../../clock'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'

/** A subscription as the card provider's double keeps it, on the connected account of one professional. */
export interface CardSubscription {
  _id: string
  account: string
  customer: string
  /** The end of the period that is paid for. */
  paidUntil: Date
  endsThen: boolean
}

/** What has happened on an account. */
export interface CardEvent {
  _id: string
  account: string
  customer: string
  type: 'subscriptionCreated' | 'subscriptionCanceled'
  subscription: string
  at: Date
}

const note = (type: CardEvent['type'], { _id, account, customer }: CardSubscription) =>
  db.CardEvents.insert({ type, account, customer, subscription: _id, at: now() })

/** Belongs into a transaction, as everything here. Gives the id of the subscription. */
export function createCardSubscription(account: string, customer: string, paidUntil: Date) {
  const subscription = { _id: `sub_${randomId()}`, account, customer, paidUntil, endsThen: false }
  db.CardSubscriptions.insert(subscription)
  note('subscriptionCreated', subscription)
  return subscription._id
}

/** Nothing more is charged once the paid period is over. */
export function cancelCardSubscription(account: string | undefined, id: string) {
  const subscription =
    db.CardSubscriptions.findOne({ _id: id, account }) ??
    refuse('noSubscription', 'La plataforma de pagos no encuentra esta suscripción.')
  if (subscription.endsThen) return subscription
  db.CardSubscriptions.change(id, draft => (draft.endsThen = true))
  note('subscriptionCanceled', subscription)
  return subscription
}
