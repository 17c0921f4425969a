import type { Client } from '@/both/contract/clients'
import { zoneOfPlan } from '../payments'
import { beforeCommit, db } from '../../store/store'
import { dayIn } from '../../time/timeZones'

const carersOf = (client?: Client) => client?.subscriptionData.collaboratorId ?? []

// Stores who looked after a client on which day, whatever has caused a change. Reports need it.
beforeCommit(changes => {
  for (const { collection, before, after } of changes) {
    // Members who have looked after a client from the beginning need no entry.
    if (collection !== 'Clients' || !before || !after) continue
    const [former, present] = [carersOf(before as Client), carersOf(after as Client)]
    if (former === present) continue
    const clientId = (after as Client)._id
    // Days are counted in the time zone of the payments, because reports compare them.
    const today = dayIn(zoneOfPlan(after as Client))
    for (const memberId of present.filter(id => !former.includes(id)))
      db.CareTimes.insert({ clientId, memberId, from: today })
    for (const memberId of former.filter(id => !present.includes(id))) endCare(clientId, memberId, today)
  }
})

const openCare = (clientId: string, memberId: string) =>
  db.CareTimes.find({ clientId, memberId }).find(({ until }) => !until)

function endCare(clientId: string, memberId: string, until: string) {
  const open = openCare(clientId, memberId)
  if (open) db.CareTimes.change(open._id, draft => (draft.until = until))
  else db.CareTimes.insert({ clientId, memberId, until })
}

/** Returns all clients whom a team member looks after, or has looked after before. */
export const clientsInCare = (memberId: string) =>
  db.Clients.find({
    $or: [
      { 'subscriptionData.collaboratorId': memberId },
      { _id: { $in: db.CareTimes.find({ memberId }).map(({ clientId }) => clientId) } },
    ],
  })

/**
 * Returns a function that tells whether a team member looked after the client on a day. If the member has changed on
 * that day, the new one counts.
 */
export function careOf(client: Client, memberId: string) {
  const times = db.CareTimes.find({ clientId: client._id, memberId })
  const isSinceEver = carersOf(client).includes(memberId) && !times.some(({ until }) => !until)
  return (day: string) =>
    isSinceEver || times.some(({ from = '', until }) => from <= day && (!until || day < until))
}

/** Call it before a client is deleted. It stores in the paid invoices who looked after the client then. */
export function noteCarers(client: Client) {
  const { stripeCustomer: customer } = client.subscriptionData
  const former = db.CareTimes.find({ clientId: client._id }).map(({ memberId }) => memberId)
  const carers = [...new Set([...carersOf(client), ...former])].map(id => [id, careOf(client, id)] as const)
  const paid = customer ? db.CardInvoices.find({ customer, plan: { $ne: null }, paidDay: { $ne: null } }) : []
  for (const { _id, paidDay } of paid) {
    const caring = carers.filter(([, isCaring]) => isCaring(paidDay!))
    db.CardInvoices.change(_id, invoice => (invoice.carers = caring.map(([id]) => id)))
  }
}
