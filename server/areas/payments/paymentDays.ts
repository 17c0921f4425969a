import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { sellerOf } from './seller'
import type { CardInvoice } from '../../store/serverTables'

/** Returns the time zone in which a subscription began. For other payments, returns the owner's current time zone. */
const zoneFor = (subscription = '', seller?: Professional) =>
  db.CardSubscriptions.findOne(subscription)?.zone ?? zoneOf(seller?.userId)

/**
 * Returns the day of a payment, refund or payout. Store this day with the payment, because it must not change if the
 * owner is in another time zone later.
 */
export const paymentDay = (
  { account, subscription }: Pick<CardInvoice, 'account' | 'subscription'>,
  moment: Date,
) => dayIn(zoneFor(subscription, sellerOf(account)), moment)

/** Returns the time zone in which the periods of a client's plan begin and end. */
export const zoneOfPlan = ({ subscriptionData }: Pick<Client, 'subscriptionData'>) =>
  zoneFor(subscriptionData.stripeSubscription, db.Professionals.findOne(subscriptionData.professionalId))
