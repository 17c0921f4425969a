/**
 * One visitor can sign up hundreds of invented clients. New clients who have neither confirmed their email nor paid
 * anything are therefore marked with `isApart` and listed separately, until they are confirmed.
 */
import type { Client } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import { isUnknownClient } from '../../mails/recipients'
import { db, type ChangeOf } from '../../store/store'
import { now } from '../../time/clock'
import { onDue, findDueTime, schedule } from '../../work/dueWork'
import { APART, NOT_ARCHIVED } from '../sharing'
import { announceClient, announceNewcomers } from './clientMails'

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

/** Removes the mark `isApart` from clients who have confirmed their email or paid. */
export function unmarkConfirmedClients(changes: readonly Confirmation[]) {
  for (const change of changes) {
    const client = findAffectedClient(change)
    if (!client?.isApart || isUnknownClient(client)) continue
    db.Clients.change(client._id, draft => void delete draft.isApart)
    // Only tells the owner if the client has confirmed the email. Purchases are announced by another mail.
    if (change.collection === 'Users') announceClient(client)
  }
}
