import { datesIn } from '@/both/dateForms'
import { db } from '../../store/store'
import type { CardInvoice } from '../../store/serverTables'
import { inEach, written } from '../../texts'
import { amountText, clientOf, openInvoicesOf } from '../payments'
import { zoneOfClient } from '../vouchers'
import { nextPayment } from './nextPayment'
import { periodToPay } from './unpaidPeriod'

const nameOf = (plan: string) => db.SubscriptionPlans.findOne(plan)?.name

/**
 * Returns a text, in all languages, that says what the client gets if this open invoice is paid today. It is shown with
 * the invoice.
 */
export function whatItBrings(invoice: CardInvoice) {
  const client = clientOf(invoice)
  const held = db.CardSubscriptions.findOne(invoice.subscription ?? '')
  if (!client || !held) return undefined
  const { stripeSubscription, status } = client.subscriptionData
  const isFirst = stripeSubscription === held._id && status === 'incomplete'
  const period = isFirst ? undefined : periodToPay(client, held)
  const { cents, currency } = nextPayment(client, held)
  const isOver = !isFirst && !period
  const { plan: paid = held.plan } = invoice
  const { automations = [] } = db.SubscriptionPlans.findOne(paid) ?? {}
  const other = openInvoicesOf(invoice.customer).find(({ _id }) => _id !== invoice._id)
  return written('payments.brings', {
    ...{ plan: invoice.sold?.name ?? nameOf(paid), isFirst, isOver },
    bringsSessions: isOver && automations.some(({ type }) => type === 'sessionsBonus'),
    until: period && inEach(language => datesIn(language, zoneOfClient(client)).shortDay(period.until)),
    price: period?.isRenewed ? inEach(language => amountText(cents, currency, language)) : undefined,
    nextPlan: period?.isRenewed && held.plan !== paid ? nameOf(held.plan) : undefined,
    isLast: period && !period.isRenewed,
    other: isOver ? undefined : other?.sold?.name,
  })
}
