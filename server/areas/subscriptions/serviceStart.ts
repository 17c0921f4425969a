/**
 * A client buys a plan, and the trainer decides when its service starts: now, or on a later day. The paid period starts
 * with the service. Trials start at once. The chosen day is only stored as due work (`initiateService`).
 */
import type { Client } from '@/both/contract/clients'
import type { ServiceStart } from '@/both/contract/subscriptions'
import { daysAfter, storedDay } from '@/both/days'
import { now } from '../../time/clock'
import { applyChange } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { managedClient } from '../../rights/rights'
import { cancel, onDue, findDueTime, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { atLocal, dayIn } from '../../time/timeZones'
import { tellServiceStart } from '../clients'
import { storeServiceStart, zoneOfPlan } from '../payments'
import { givePaidVouchers } from './paidContent'

export const methods = defineMethods({
  stripeInitiateService(caller, clientId) {
    const client = managedClient(caller, clientId)
    if (client.subscriptionData.archived) refuse('clientArchived')
    cancel(KIND, clientId)
    startService(clientId)
  },
  getAutomationStartDate: (caller, { clientId }) => scheduledStart(managedClient(caller, clientId)),
  insertStartPlanSchedule: (caller, { clientInfo, newStartDate }) =>
    scheduleStart(managedClient(caller, clientInfo._id), newStartDate),
  updateStartPlanSchedule(caller, { scheduleId, newStartDate }, start) {
    const client = managedClient(caller, scheduleId)
    return scheduleStart(
      client,
      applyChange(scheduledStart(client)?.date ?? newStartDate, start, newStartDate),
    )
  },
})

const KIND = 'initiateService'
const HOUR = 3_600_000

function scheduledStart(client: Client): ServiceStart | undefined {
  const { _id, subscriptionData } = client
  const at = findDueTime(KIND, _id)
  if (!at) return undefined
  const date = new Date(dayIn(zoneOfPlan(client), at))
  const planned = { type: KIND, status: 'pending', payload: { clientId: _id } } as const
  return { _id, ...planned, owner: subscriptionData.professionalId, date }
}

/** Schedules the start of the service for the beginning of a day, in the time zone of the plan. */
function scheduleStart(client: Client, newStartDate: Date) {
  if (client.subscriptionData.planActive !== false) refuse('serviceStarted')
  const zone = zoneOfPlan(client)
  const day = storedDay(newStartDate)
  if (day <= dayIn(zone)) refuse('startPast')
  schedule({ kind: KIND, key: client._id, at: atLocal(day, 0, zone), payload: client._id })
  return scheduledStart(client)!
}

/** Starts the service, and with it the period that the client has already paid. */
function startService(clientId: string, since = now()) {
  const client = db.Clients.findOne(clientId)
  if (client?.subscriptionData.planActive !== false) return
  storeServiceStart(client, since)
  const { status, start_date } = client.subscriptionData
  if (status !== 'active') return
  givePaidVouchers(clientId, since)
  // If the service starts with the purchase, the client gets no second mail besides the invoice.
  if (start_date && +since - +start_date > HOUR) tellServiceStart(clientId)
}

onDue<string>(KIND, (clientId, at) => {
  const client = db.Clients.findOne(clientId)
  if (client?.subscriptionData.planActive !== false) return
  // An archived client has no access, and would lose the paid period if it began. So the service starts on the day
  // after the client has returned.
  if (client.subscriptionData.archived)
    scheduleStart(client, new Date(daysAfter(dayIn(zoneOfPlan(client)), 1)))
  else startService(clientId, at)
})
