import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { sellerOf } from './seller'
import type { CardInvoice } from '../../store/serverTables'

/** A subscription keeps the zone in which it began; a business is where its owner is just now. */
const zoneFor = (subscription = '', seller?: Professional) =>
  db.CardSubscriptions.findOne(subscription)?.zone ?? zoneOf(seller?.userId)

/**
 * The day of whatever happens to money, to be stored with it at once: the owner may be elsewhere tomorrow, and the books
 * stay.
 */
export const paymentDay = (
  { account, subscription }: Pick<CardInvoice, 'account' | 'subscription'>,
  moment: Date,
) => dayIn(zoneFor(subscription, sellerOf(account)), moment)

/** By whose days a client's plan is paid. */
export const zoneOfPlan = ({ subscriptionData }: Pick<Client, 'subscriptionData'>) =>
  zoneFor(subscriptionData.stripeSubscription, db.Professionals.findOne(subscriptionData.professionalId))
