import type { Client } from '@/both/contract/clients'
import { now } from '../../time/clock'
import { beforeCommit, db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'

const carersOf = (client?: Client) => client?.subscriptionData.collaboratorId ?? []

// Reports tell whose a client was on which day, however it has come to the next.
beforeCommit(changes => {
  for (const { collection, before, after } of changes) {
    // Whoever has looked after a client from the beginning needs no note.
    if (collection !== 'Clients' || !before || !after) continue
    const [former, present] = [carersOf(before as Client), carersOf(after as Client)]
    if (former === present) continue
    const clientId = (after as Client)._id
    for (const memberId of present.filter(id => !former.includes(id)))
      db.CareTimes.insert({ clientId, memberId, from: now() })
    for (const memberId of former.filter(id => !present.includes(id))) endCare(clientId, memberId)
  }
})

const openCare = (clientId: string, memberId: string) =>
  db.CareTimes.find({ clientId, memberId }).find(({ until }) => !until)

function endCare(clientId: string, memberId: string) {
  const open = openCare(clientId, memberId)
  if (open) db.CareTimes.change(open._id, draft => (draft.until = now()))
  else db.CareTimes.insert({ clientId, memberId, until: now() })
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
export function careOf(client: Client, memberId: string, zone: string) {
  const times = db.CareTimes.find({ clientId: client._id, memberId })
  const isSinceEver = carersOf(client).includes(memberId) && !times.some(({ until }) => !until)
  const spans = [...times, ...(isSinceEver ? [{ from: undefined, until: undefined }] : [])].map(
    ({ from, until }) => [from && dayIn(zone, from), until && dayIn(zone, until)] as const,
  )
  return (day: string) => spans.some(([from, until]) => (!from || from <= day) && (!until || day < until))
}

/** Of somebody who goes for good: what was paid for a plan still tells who looked after the client then. */
export function noteCarers(client: Client) {
  const { stripeCustomer: customer, professionalId } = client.subscriptionData
  const zone = zoneOf(db.Professionals.findOne(professionalId)?.userId)
  const former = db.CareTimes.find({ clientId: client._id }).map(({ memberId }) => memberId)
  const carers = [...new Set([...carersOf(client), ...former])].map(
    id => [id, careOf(client, id, zone)] as const,
  )
  const paid = customer ? db.CardInvoices.find({ customer, plan: { $ne: null }, paidAt: { $ne: null } }) : []
  for (const { _id, paidAt } of paid) {
    const caring = carers.filter(([, isCaring]) => isCaring(dayIn(zone, paidAt!)))
    db.CardInvoices.change(_id, invoice => (invoice.carers = caring.map(([id]) => id)))
  }
}
