/**
 * One visitor can sign up hundreds of invented clients. New clients who have neither confirmed their email nor paid
 * anything are therefore marked with `isApart` and listed separately, until they are confirmed.
 */
import { isRunningAt } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import { isUnknownClient } from '../../mails/recipients'
import type { CardInvoice } from '../../store/serverTables'
import { db, type ChangeOf } from '../../store/store'
import { now } from '../../time/clock'
import { onDue, findDueTime, schedule } from '../../work/dueWork'
import { APART, NOT_ARCHIVED } from '../sharing'
import { announceClient, announceNewcomers, announcePurchase } from './clientMails'

const KIND = 'tellNewcomers'
const HOUR = 3_600_000

/**
 * Marks a new client who has neither confirmed the email nor paid. After an hour, the owner gets one mail with the
 * number of clients who are still marked.
 */
export function markUnconfirmed(client: Client) {
  if (!isUnknownClient(client)) return
  const { _id, createdAt, subscriptionData } = client
  const { professionalId } = subscriptionData
  db.Clients.change(_id, client => (client.isApart = true))
  if (findDueTime(KIND, professionalId)) return
  const payload = { professionalId, since: createdAt }
  schedule({ kind: KIND, key: professionalId, at: new Date(now().getTime() + HOUR), payload })
}

onDue<{ professionalId: string; since: Date }>(KIND, ({ professionalId, since }) => {
  const isNew = { 'subscriptionData.professionalId': professionalId, createdAt: { $gte: since } }
  const count = db.Clients.count({ ...isNew, ...NOT_ARCHIVED, ...APART })
  if (count) announceNewcomers(db.Professionals.findOne(professionalId), count)
})

type Confirmation = ChangeOf<'Clients' | 'Receipts' | 'CardInvoices' | 'Users'>

/**
 * Returns the client whom a change may have confirmed: the client has opened a mailed link or paid, or the team has
 * assigned a trainer.
 */
function findAffectedClient({ collection, before, after }: Confirmation) {
  if (!after) return undefined
  const find = (selector: string | Selector) => db.Clients.findOne(selector)
  if (collection === 'Clients') return find(after._id)
  if (collection === 'Receipts') return find(after.clientId)
  if (collection === 'CardInvoices') return find({ 'subscriptionData.stripeCustomer': after.customer })
  return before?.byVisitor ? find({ userId: after._id }) : undefined
}

/**
 * Tells the owner about the plan of a client who has paid for it after a trial. When the trial began, the client was
 * unconfirmed, so that the owner got no mail. Other purchases are announced when they are paid.
 */
function announcePlanAfterTrial(client: Client, { subscription, createdAt }: CardInvoice) {
  const { start_date, plan_name } = client.subscriptionData
  if (subscription && start_date && createdAt > start_date) announcePurchase(client, plan_name ?? '', 'plan')
}

/**
 * Tells the owner about a client who has confirmed the email. If the client has already begun a plan with a trial or a
 * free month, and has not canceled it, the owner gets the mail about the sale.
 */
function announceConfirmed(client: Client) {
  const { subscriptionData: data } = client
  const hasPlan = isRunningAt(data, now()) && !data.cancel_at_period_end
  if (hasPlan) announcePurchase(client, data.plan_name ?? '', 'plan')
  else announceClient(client)
}

/** Removes the mark `isApart` from clients who have confirmed their email or paid. */
export function unmarkConfirmedClients(changes: readonly Confirmation[]) {
  for (const change of changes) {
    const client = findAffectedClient(change)
    if (!client?.isApart || isUnknownClient(client)) continue
    db.Clients.change(client._id, draft => void delete draft.isApart)
    if (change.collection === 'Users') announceConfirmed(client)
    if (change.collection === 'CardInvoices') announcePlanAfterTrial(client, change.after!)
  }
}
