import type { Client } from '@/both/contract/clients'
import { now } from '../../time/clock'
import { cancel, onDue, plannedFor, schedule } from '../../work/dueWork'
import { letter, writeToOwner } from '../../mails/letter'
import { recordOf, spokenOf } from '../../mails/reader'
import { db } from '../../store/store'
import { zoneOf } from '../../time/timeZones'
import { placesToCome } from '../agenda'
import { archivingDate } from '../programs'
import { markDone, onItsTime } from '../tasks'

type Subscription = Client['subscriptionData']

/** The day on which the team ends somebody's time, and the one that follows from automations and programs. */
const [BY_TEAM, BY_AUTOMATION] = ['archiveClient', 'archiveAfterAutomation']

/** The client stays, whoever has planned an end. */
export function cancelArchiving(clientId: string) {
  for (const kind of [BY_TEAM, BY_AUTOMATION]) cancel(kind, clientId)
  settleArchivings(clientId)
}

/** What programs have asked for by now, and automations by the end of the plan, is done, or no longer wanted. */
export function settleArchivings(clientId: string) {
  const planned = plannedFor(BY_AUTOMATION, clientId)
  const end = endOfPlan(db.Clients.findOne(clientId)!.subscriptionData)
  if (planned && end && planned <= end) {
    cancel(BY_AUTOMATION, clientId)
    db.Clients.change(clientId, ({ subscriptionData }) => void delete subscriptionData.activeUntil)
  }
  const asked = { clientId, type: 'archiveClient', date: { $lte: now() } } as const
  const open = { completed: false, removed: { $ne: true } }
  for (const { _id } of db.CalEvents.find({ ...asked, ...open })) markDone(_id)
}

/** Whoever pays has to be asked about before. */
export function archive({ _id }: Pick<Client, '_id'>) {
  cancelArchiving(_id)
  db.Clients.change(_id, ({ subscriptionData }) =>
    Object.assign(subscriptionData, { archived: true, archivedAt: now(), activeUntil: undefined }),
  )
}

/** Nobody has decided about the places to come right now: they stay, and the owner reads of them. */
export function archiveByItself(client: Client) {
  archive(client)
  const places = placesToCome(client._id).length
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  const values = { client: spokenOf(client), places }
  if (places) writeToOwner(owner, letter('clients.archived', values, recordOf(client)))
}

function planByAutomation(clientId: string, at: Date) {
  schedule({ kind: BY_AUTOMATION, key: clientId, at, payload: clientId })
  db.Clients.change(clientId, ({ subscriptionData }) => (subscriptionData.activeUntil = at))
}

/** What an automation wants: of several the latest day holds. */
export function archiveAfter(clientId: string, at: Date) {
  const planned = plannedFor(BY_AUTOMATION, clientId)
  if (!planned || planned < at) planByAutomation(clientId, at)
}

const DAY = 24 * 3_600_000
const IN_FORCE: readonly (string | undefined)[] = ['active', 'trialing', 'past_due']

/** When to look again whether a plan has ended; nothing, when there is none any more. */
function endOfPlan({ status, current_period_end: end, cancel_at_period_end: isEnding }: Subscription) {
  if (!IN_FORCE.includes(status)) return undefined
  if (end && end > now()) return end
  // It is renewed just now, or waits for its service.
  return isEnding && end ? undefined : new Date(+now() + DAY)
}

/** When to look again: what the team has planned goes before, and nothing else archives before the end of a plan. */
const waitsUntil = ({ subscriptionData }: Client) =>
  subscriptionData.archivedAt && subscriptionData.archivedAt > now()
    ? subscriptionData.archivedAt
    : endOfPlan(subscriptionData)

onDue<string>(BY_AUTOMATION, clientId => {
  const client = db.Clients.findOne(clientId)
  if (!client || client.subscriptionData.archived) return
  const later = waitsUntil(client)
  if (later) planByAutomation(clientId, later)
  else archiveByItself(client)
})

/** The task itself waits: whoever takes it off the calendar, or its program, has called it off. */
onItsTime('archiveClient', {
  at: event => archivingDate(event, zoneOf(db.Clients.findOne(event.clientId)?.userId)),
  run({ clientId }) {
    const client = db.Clients.findOne(clientId)!
    const planned = plannedFor(BY_AUTOMATION, clientId)
    const later = planned && planned > now() ? planned : waitsUntil(client)
    if (!later) archiveByItself(client)
    return later
  },
})
