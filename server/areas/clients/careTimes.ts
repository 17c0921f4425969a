/**
 * Stores the periods in which team members look after a client (`CareTimes`), for reports. If a member has looked after
 * the client from the beginning, the period is only stored when it ends.
 */
import type { Client } from '@/both/contract/clients'
import { monthsAfter } from '@/both/days'
import { zoneOfPlan } from '../payments'
import { db, type ChangeOf } from '../../store/store'
import { dayIn } from '../../time/timeZones'

const carersOf = (client?: Client) => client?.subscriptionData.collaboratorId ?? []

/** Stores the day on which the trainers of a client change. */
export function storeCareTimes(changes: readonly ChangeOf<'Clients'>[]) {
  for (const { before, after } of changes) {
    if (!before || !after) continue
    const [former, present] = [carersOf(before), carersOf(after)]
    if (former === present) continue
    const clientId = after._id
    // Reports compare these days with the days of payments, so both need the same time zone.
    const today = dayIn(zoneOfPlan(after))
    for (const memberId of present.filter(id => !former.includes(id)))
      db.CareTimes.insert({ clientId, memberId, from: today })
    for (const memberId of former.filter(id => !present.includes(id))) endCare(clientId, memberId, today)
  }
}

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

/** Returns the day on which a client without trainers was assigned. Undefined if the client always had a trainer. */
function firstAssignedOn(client: Client) {
  const careTimes = db.CareTimes.find({ clientId: client._id })
  const isStored = (id: string) => careTimes.some(({ memberId, until }) => memberId === id && !until)
  const hadTrainer = careTimes.some(({ from }) => !from) || !carersOf(client).every(isStored)
  return hadTrainer ? undefined : careTimes.map(({ from }) => from!).toSorted()[0]
}

/**
 * Returns a function that tells whether a team member looked after the client on a day. If the client was given to
 * another member on that day, the function returns true only for the new member. New clients often pay before they are
 * assigned. So the first payment for a plan (`isFirst`) counts for the member to whom the client is assigned within a
 * month.
 */
export function careOf(client: Client, memberId: string) {
  const careTimes = db.CareTimes.find({ clientId: client._id, memberId })
  const isFromBeginning = carersOf(client).includes(memberId) && !careTimes.some(({ until }) => !until)
  const assignedOn = firstAssignedOn(client)
  return (wanted: string, isFirst = false) => {
    const isEarly = isFirst && !!assignedOn && wanted < assignedOn && assignedOn < monthsAfter(wanted, 1)
    const day = isEarly ? assignedOn : wanted
    return isFromBeginning || careTimes.some(({ from = '', until }) => from <= day && (!until || day < until))
  }
}

/**
 * Stores in each paid invoice of a client which team members looked after the client on the day of the payment. Call it
 * before the client is deleted.
 */
export function storeCarersInInvoices(client: Client) {
  const { stripeCustomer: customer } = client.subscriptionData
  const former = db.CareTimes.find({ clientId: client._id }).map(({ memberId }) => memberId)
  const carers = [...new Set([...carersOf(client), ...former])].map(id => [id, careOf(client, id)] as const)
  const paid = customer ? db.CardInvoices.find({ customer, plan: { $ne: null }, paidDay: { $ne: null } }) : []
  for (const { _id, paidDay, isFirst } of paid) {
    const carersOnDay = carers.filter(([, isCaring]) => isCaring(paidDay!, isFirst))
    db.CardInvoices.change(_id, invoice => (invoice.carers = carersOnDay.map(([id]) => id)))
  }
}
