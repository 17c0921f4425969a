import type { ServiceStart } from '@/both/contract/subscriptions'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { managedClient } from '../../connection/rights'
import { cancel, onDue, plannedFor, schedule } from '../../dueWork'
import { db } from '../../store/store'
import { atLocal, dayIn, zoneOf } from '../../timeZones'
import { beginPeriod, changeData } from './billing'

export const methods = defineMethods({
  stripeInitiateService(caller, clientId) {
    managedClient(caller, clientId)
    cancel(KIND, clientId)
    startService(clientId)
  },
  getAutomationStartDate: (caller, { clientId }) => plannedStart(caller, managedClient(caller, clientId)._id),
  insertStartPlanSchedule: (caller, { clientInfo, newStartDate }) =>
    planStart(caller, clientInfo._id, newStartDate),
  updateStartPlanSchedule: (caller, { scheduleId, newStartDate }) =>
    planStart(caller, scheduleId, newStartDate),
})

const KIND = 'initiateService'

const zoneOfTeam = (clientId: string) => {
  const { professionalId } = db.Clients.findOne(clientId)!.subscriptionData
  return zoneOf(db.Professionals.findOne(professionalId)?.userId)
}

function plannedStart({ teamId }: Caller, clientId: string): ServiceStart | undefined {
  const at = plannedFor(KIND, clientId)
  const date = at && new Date(dayIn(zoneOfTeam(clientId), at))
  return date && { _id: clientId, type: KIND, status: 'pending', owner: teamId!, payload: { clientId }, date }
}

/** The service begins with the trainer's day. */
function planStart(caller: Caller, clientId: string, newStartDate: Date) {
  const { planActive } = managedClient(caller, clientId).subscriptionData
  if (planActive !== false) refuse('serviceStarted', 'El servicio de este cliente ya ha empezado.')
  const zone = zoneOfTeam(clientId)
  const day = newStartDate.toISOString().slice(0, 10)
  if (day <= dayIn(zone)) refuse('startPast', 'El servicio tiene que empezar después de hoy.')
  schedule({ kind: KIND, key: clientId, at: atLocal(day, 0, zone), payload: clientId })
  return plannedStart(caller, clientId)!
}

/** What the client has paid for lasts from here. */
function startService(clientId: string, since = now()) {
  const { planActive, status, stripeSubscription } = db.Clients.findOne(clientId)?.subscriptionData ?? {}
  if (planActive !== false) return
  changeData(clientId, { planActive: true, planActiveDate: since })
  if (status === 'active') beginPeriod(stripeSubscription!, since)
}

onDue<string>(KIND, startService)
