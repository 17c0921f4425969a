import type { Client } from '@/both/contract/clients'
import { zoneOfPlan } from '../payments'
import { beforeCommit, db } from '../../store/store'
import { dayIn } from '../../time/timeZones'

const carersOf = (client?: Client) => client?.subscriptionData.collaboratorId ?? []

// Reports tell whose a client was on which day, however it has come to the next.
beforeCommit(changes => {
  for (const { collection, before, after } of changes) {
    // Whoever has looked after a client from the beginning needs no note.
    if (collection !== 'Clients' || !before || !after) continue
    const [former, present] = [carersOf(before as Client), carersOf(after as Client)]
    if (former === present) continue
    const clientId = (after as Client)._id
    // Its days are those of the payments.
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

/** Everybody whom a member of the team looks after, or has looked after. */
export const clientsInCare = (memberId: string) =>
  db.Clients.find({
    $or: [
      { 'subscriptionData.collaboratorId': memberId },
      { _id: { $in: db.CareTimes.find({ memberId }).map(({ clientId }) => clientId) } },
    ],
  })

/** Tells whether a member looked after a client on a day. On the day of a change it is the new one. */
export function careOf(client: Client, memberId: string) {
  const times = db.CareTimes.find({ clientId: client._id, memberId })
  const isSinceEver = carersOf(client).includes(memberId) && !times.some(({ until }) => !until)
  return (day: string) =>
    isSinceEver || times.some(({ from = '', until }) => from <= day && (!until || day < until))
}

/** Of somebody who goes for good: what was paid for a plan still tells who looked after the client then. */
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
