/**
 * Archives clients. Archived clients keep their results, but get no plans and cannot book any more. The team can
 * archive a client at once or plan a day for it. Automations and programs can also archive clients, but wait until the
 * paid plan of the client, and the programs that the client has bought, have ended.
 */
import { isRunningAt } from '@/both/clientSubscription'
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import { now } from '../../time/clock'
import { cancel, onDue, findDueTime, schedule } from '../../work/dueWork'
import { letter, writeToOwner } from '../../mails/letter'
import { recordOf, nameForTeam } from '../../mails/recipients'
import { db } from '../../store/store'
import { zoneOf } from '../../time/timeZones'
import { placesToCome } from '../agenda'
import { archivingDate } from '../programs'
import { markDone, onEventDue } from '../tasks'

type Subscription = Client['subscriptionData']

/** The kinds of due work: archiving on a day that the team has planned, and archiving by an automation. */
const [BY_TEAM, BY_AUTOMATION] = ['archiveClient', 'archiveAfterAutomation']

export function cancelArchiving(clientId: string) {
  for (const kind of [BY_TEAM, BY_AUTOMATION]) cancel(kind, clientId)
  clearOutdatedArchivings(clientId)
}

/** Cancels the archivings by automations and programs that would take place as soon as the client's paid plan ends. */
export function clearOutdatedArchivings(clientId: string) {
  const planned = findDueTime(BY_AUTOMATION, clientId)
  const end = findPlanEnd(db.Clients.findOne(clientId)!.subscriptionData)
  if (planned && end && planned <= end) {
    cancel(BY_AUTOMATION, clientId)
    db.Clients.change(clientId, ({ subscriptionData }) => void delete subscriptionData.activeUntil)
  }
  const dueArchivings = { clientId, type: 'archiveClient', date: { $lte: now() } } as const
  const open = { completed: false, removed: { $ne: true } }
  for (const { _id } of db.CalEvents.find({ ...dueArchivings, ...open })) markDone(_id)
}

/** Archives a client, but does not end the client's payments: call `closePlan` in `clients.ts` first. */
export function archive({ _id }: Pick<Client, '_id'>) {
  cancelArchiving(_id)
  db.Clients.change(_id, ({ subscriptionData }) =>
    Object.assign(subscriptionData, { archived: true, archivedAt: now(), activeUntil: undefined }),
  )
}

/**
 * Archives a client automatically. Nobody has decided about the client's future sessions, so these stay, and the owner
 * gets a mail about them.
 */
export function archiveAutomatically(client: Client) {
  archive(client)
  const places = placesToCome(client._id).length
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  const values = { client: nameForTeam(client), places }
  if (places) writeToOwner(owner, letter('clients.archived', values, recordOf(client)))
}

function scheduleByAutomation(clientId: string, at: Date) {
  schedule({ kind: BY_AUTOMATION, key: clientId, at, payload: clientId })
  db.Clients.change(clientId, ({ subscriptionData }) => (subscriptionData.activeUntil = at))
}

/**
 * Plans to archive a client by an automation. If several automations do this, the client is archived on the latest day.
 */
export function archiveAfter(clientId: string, at: Date) {
  const planned = findDueTime(BY_AUTOMATION, clientId)
  if (!planned || planned < at) scheduleByAutomation(clientId, at)
}

const DAY = 24 * 3_600_000

/**
 * Returns the end of the paid plan or, if the end is unknown, the time at which to check again. Returns undefined if
 * the plan has ended.
 */
function findPlanEnd(subscription: Subscription) {
  if (!isRunningAt(subscription, now())) return undefined
  const { current_period_end: end } = subscription
  // Without a future end, a payment is due or the service has not begun yet, so the plan is checked again tomorrow.
  return end && end > now() ? end : new Date(+now() + DAY)
}

/** Returns when an event on the calendar archives the client. */
const dueTimeOf = (event: CalEvent) =>
  archivingDate(event, zoneOf(db.Clients.findOne(event.clientId)?.userId))

/**
 * Returns when the last of the running programs ends that the client has bought. If this program archives the client,
 * returns the time of the archiving.
 */
function findEndOfBoughtPrograms({ _id: clientId, programs = [], subscriptionData }: Client) {
  const purchases = subscriptionData.purchasedAddons ?? []
  const boughtIds = purchases.flatMap(({ isPaidBack, programs: ids = [] }) => (isPaidBack ? [] : ids))
  const ends = programs
    .filter(({ idClientProgram, removed }) => boughtIds.includes(idClientProgram) && !removed)
    .map(({ idClientProgram, endDate }) => {
      const archiving = { clientId, idClientProgram, type: 'archiveClient', removed: { $ne: true } } as const
      const event = db.CalEvents.findOne(archiving)
      return event ? dueTimeOf(event) : endDate
    })
  return ends.sort((one, other) => +other - +one).find(end => end > now())
}

/**
 * Returns the first time at which an automation or a program may archive the client: the day that the team has planned
 * or, if there is none, the end of the paid plan, or of the programs that the client has bought. Returns undefined if
 * the client may be archived now.
 */
const postponedUntil = (client: Client) => {
  const { archivedAt } = client.subscriptionData
  if (archivedAt && archivedAt > now()) return archivedAt
  return findPlanEnd(client.subscriptionData) ?? findEndOfBoughtPrograms(client)
}

onDue<string>(BY_AUTOMATION, clientId => {
  const client = db.Clients.findOne(clientId)
  if (!client || client.subscriptionData.archived) return
  const later = postponedUntil(client)
  if (later) scheduleByAutomation(clientId, later)
  else archiveAutomatically(client)
})

/**
 * Programs archive a client by an event on the client's calendar. If this event is deleted, the client is not archived.
 */
onEventDue('archiveClient', {
  at: dueTimeOf,
  run({ clientId }) {
    const client = db.Clients.findOne(clientId)!
    const planned = findDueTime(BY_AUTOMATION, clientId)
    const later = planned && planned > now() ? planned : postponedUntil(client)
    if (!later) archiveAutomatically(client)
    return later
  },
})
