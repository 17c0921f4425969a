/**
 * Stores since when and until when team members look after a client (`CareTimes`). Reports need this. Members who have
 * looked after a client from the beginning get no entry until they stop.
 */
import type { Client } from '@/both/contract/clients'
import { zoneOfPlan } from '../payments'
import { beforeCommit, db } from '../../store/store'
import { dayIn } from '../../time/timeZones'

const carersOf = (client?: Client) => client?.subscriptionData.collaboratorId ?? []

// Checks every transaction, because the trainers of a client are changed in many places.
beforeCommit(changes => {
  for (const { collection, before, after } of changes) {
    // New clients need no entries.
    if (collection !== 'Clients' || !before || !after) continue
    const [former, present] = [carersOf(before as Client), carersOf(after as Client)]
    if (former === present) continue
    const clientId = (after as Client)._id
    // Uses the time zone in which payments are dated, because reports compare these days with the days of payments.
    const today = dayIn(zoneOfPlan(after as Client))
    for (const memberId of present.filter(id => !former.includes(id)))
      db.CareTimes.insert({ clientId, memberId, from: today })
    for (const memberId of former.filter(id => !present.includes(id))) endCare(clientId, memberId, today)
  }
})

const findOpenCareTime = (clientId: string, memberId: string) =>
  db.CareTimes.find({ clientId, memberId }).find(({ until }) => !until)

function endCare(clientId: string, memberId: string, until: string) {
  const openTime = findOpenCareTime(clientId, memberId)
  if (openTime) db.CareTimes.change(openTime._id, draft => (draft.until = until))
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
 * Returns a function that tells whether a team member looked after the client on a day. On a day on which the client
 * was given to another member, only the new member counts.
 */
export function careOf(client: Client, memberId: string) {
  const careTimes = db.CareTimes.find({ clientId: client._id, memberId })
  const isFromBeginning = carersOf(client).includes(memberId) && !careTimes.some(({ until }) => !until)
  return (day: string) =>
    isFromBeginning || careTimes.some(({ from = '', until }) => from <= day && (!until || day < until))
}

/**
 * Stores in the paid invoices of a client who looked after the client on the day of the payment. Call it before the
 * client is deleted.
 */
export function storeCarersInInvoices(client: Client) {
  const { stripeCustomer: customer } = client.subscriptionData
  const former = db.CareTimes.find({ clientId: client._id }).map(({ memberId }) => memberId)
  const carers = [...new Set([...carersOf(client), ...former])].map(id => [id, careOf(client, id)] as const)
  const paid = customer ? db.CardInvoices.find({ customer, plan: { $ne: null }, paidDay: { $ne: null } }) : []
  for (const { _id, paidDay } of paid) {
    const carersOnDay = carers.filter(([, isCaring]) => isCaring(paidDay!))
    db.CardInvoices.change(_id, invoice => (invoice.carers = carersOnDay.map(([id]) => id)))
  }
}
