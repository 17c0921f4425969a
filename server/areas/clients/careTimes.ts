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
    moveFirstPayments(before, today)
    for (const memberId of present.filter(id => !former.includes(id)))
      db.CareTimes.insert({ clientId, memberId, from: today })
    for (const memberId of former.filter(id => !present.includes(id))) endCare(clientId, memberId, today)
  }
}

/**
 * New clients often pay before they are assigned to a collaborator. If they are assigned within a month, their first
 * payment for a plan counts on that day: the owner may already have exported the report for the day of the payment.
 */
export function moveFirstPayments(client: Client, assignedOn: string) {
  const { stripeCustomer: customer, professionalId: owner } = client.subscriptionData
  if (!customer) return
  const findCarers = carersByDay(client)
  const recent = { customer, isFirst: true, paidDay: { $gt: monthsAfter(assignedOn, -1), $lt: assignedOn } }
  for (const { _id, paidDay, countsOn = paidDay! } of db.CardInvoices.find(recent))
    if (!findCarers(countsOn).some(id => id !== owner))
      db.CardInvoices.change(_id, invoice => (invoice.countsOn = assignedOn))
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

/**
 * Returns a function that tells whether a team member looked after the client on a day. If the client was given to
 * another member on that day, the function returns true only for the new member.
 */
export function careOf(client: Client, memberId: string) {
  const careTimes = db.CareTimes.find({ clientId: client._id, memberId })
  const isFromBeginning = carersOf(client).includes(memberId) && !careTimes.some(({ until }) => !until)
  return (day: string) =>
    isFromBeginning || careTimes.some(({ from = '', until }) => from <= day && (!until || day < until))
}

/** Returns a function that returns the ids of the team members who looked after the client on a day. */
function carersByDay(client: Client) {
  const former = db.CareTimes.find({ clientId: client._id }).map(({ memberId }) => memberId)
  const carers = [...new Set([...carersOf(client), ...former])].map(id => [id, careOf(client, id)] as const)
  return (day: string) => carers.filter(([, isCaring]) => isCaring(day)).map(([id]) => id)
}

/** Stores in each paid invoice of a client for which team members it counts. Call it before the client is deleted. */
export function storeCarersInInvoices(client: Client) {
  const { stripeCustomer: customer } = client.subscriptionData
  const findCarers = carersByDay(client)
  const paid = customer ? db.CardInvoices.find({ customer, plan: { $ne: null }, paidDay: { $ne: null } }) : []
  for (const { _id, paidDay, countsOn = paidDay! } of paid)
    db.CardInvoices.change(_id, invoice => (invoice.carers = findCarers(countsOn)))
}
