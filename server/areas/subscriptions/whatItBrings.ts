import { datesIn } from '@/both/dateForms'
import { db } from '../../store/store'
import type { CardInvoice } from '../../store/serverTables'
import { inEach, written } from '../../texts'
import { amountText, clientOf, openInvoicesOf } from '../payments'
import { zoneOfClient } from '../vouchers'
import { nextPayment } from './nextPayment'
import { periodToPay } from './unpaidPeriod'

/** What whoever pays an open invoice of a plan gets for it today. */
export function whatItBrings(invoice: CardInvoice) {
  const client = clientOf(invoice)
  const held = db.CardSubscriptions.findOne(invoice.subscription ?? '')
  if (!client || !held) return undefined
  const { stripeSubscription, status } = client.subscriptionData
  const isFirst = stripeSubscription === held._id && status === 'incomplete'
  const period = isFirst ? undefined : periodToPay(client, held)
  const { cents, currency } = nextPayment(client, held)
  const isOver = !isFirst && !period
  const { automations = [], name } = db.SubscriptionPlans.findOne(invoice.plan ?? held.plan) ?? {}
  const other = openInvoicesOf(invoice.customer).find(({ _id }) => _id !== invoice._id)
  return written('payments.brings', {
    ...{ plan: invoice.sold?.name ?? name, isFirst, isOver },
    bringsSessions: isOver && automations.some(({ type }) => type === 'sessionsBonus'),
    until: period && inEach(language => datesIn(language, zoneOfClient(client)).shortDay(period.until)),
    price: period?.isRenewed ? inEach(language => amountText(cents, currency, language)) : undefined,
    isLast: period && !period.isRenewed,
    other: other?.sold?.name,
  })
}
