/**
 * The compliance of a client is the share of planned tasks that the client has completed in the last week and month. It
 * is stored with the client, updated with every task, and recalculated every night.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import { eventTypesFor } from '@/both/eventKinds'
import { now } from '../../time/clock'
import { nextNight, repeatWork } from '../../work/dueWork'
import { daysAfter } from '../../time/plannedDays'
import { inSlices } from '../../work/inSlices'
import { db } from '../../store/store'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'

/** The types of events that are tasks. Live sessions are left out, because clients need not record them. */
const TASKS = eventTypesFor('training', 'progress', 'answers')

interface Task {
  day: string
  completed: boolean
}

/**
 * Returns the completed share of the tasks of the last days, in percent, or undefined if there were none. Includes only
 * the completed tasks of today, because the client still has time for the other tasks.
 */
function completedShare(tasks: readonly Task[], today: string, days: number) {
  const first = daysAfter(today, -days)
  const planned = tasks.filter(
    ({ day, completed }) => day >= first && (day < today || (completed && day === today)),
  )
  const { length: done } = planned.filter(({ completed }) => completed)
  return planned.length ? Math.round((100 * done) / planned.length) : undefined
}

/** Recalculates the stored compliance. Call it whenever tasks of the client were planned, completed or removed. */
export function recalculateComplianceClient(clientId: string) {
  const client = db.Clients.findOne(clientId)
  const zone = zoneOf(client?.userId)
  const today = dayIn(zone)
  const [since, until] = [-31, 2].map(days => atLocal(daysAfter(today, days), 0, zone))
  const inTime = { date: { $gt: since, $lt: until } }
  const planned = { clientId, type: { $in: TASKS }, removed: { $ne: true }, ...inTime }
  const fields = { day: 1, date: 1, completed: 1, createdAt: 1 } as const
  const tasks = db.CalEvents.find(planned, { fields }).flatMap(event => {
    const { day = dayIn(zone, event.date), completed, createdAt } = event
    // A task that was added after its day is not a missed task.
    const isLate = createdAt && dayIn(zone, createdAt) > day
    return completed || !isLate ? { day, completed } : []
  })
  const [week, month] = [completedShare(tasks, today, 7), completedShare(tasks, today, 30)]
  const { compliance } = client?.subscriptionData ?? {}
  if (compliance?.week === week && compliance?.month === month) return
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.compliance = { ...subscriptionData.compliance, week, month }
  })
}

type Answered = { type: 'programForm'; title: string }
type Done = CalEvent | Answered | 'bodyStats' | 'bodyPhoto' | 'initialForm'

/**
 * The number of tasks that the home page of trainers shows, for all clients together. So no client needs more entries
 * than this in `RecentTasks`.
 */
export const NEWEST_TASKS = 30

/** Adds what a client has done to the list on the home page of trainers. */
function insertRecentTask(clientId: string, done: Done) {
  const older = db.RecentTasks.find({ clientId }, { sort: { date: -1 }, skip: NEWEST_TASKS - 1 })
  for (const { _id } of older) db.RecentTasks.remove(_id)
  const entry = { clientId, date: now() }
  if (typeof done === 'string') return db.RecentTasks.insert({ ...entry, type: done, title: '' })
  const { type, title } = done
  return db.RecentTasks.insert({ ...entry, type, title, ...('_id' in done && { calEventId: done._id }) })
}

/** Stores when the client was last active. */
const markActive = (clientId: string) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.compliance = { ...subscriptionData.compliance, lastCalEventCompleted: now() }
  })

/**
 * Updates the compliance and the home page of trainers. Call it after a client has completed a task of the calendar, or
 * has sent measurements, photos or answers without a task. The task must already be stored as completed.
 */
export function recordActivity(clientId: string, done: Done) {
  markActive(clientId)
  if (typeof done !== 'string' && '_id' in done) recalculateComplianceClient(clientId)
  insertRecentTask(clientId, done)
}

/** Removes a deleted event from the home page of trainers. */
export function removeActivity({ _id: calEventId, clientId }: CalEvent) {
  for (const { _id } of db.RecentTasks.find({ clientId, calEventId })) db.RecentTasks.remove(_id)
}

// Recalculates the compliance of all clients every night, because it also changes when a client does nothing.
repeatWork('compliance', nextNight, () => {
  const clients = db.Clients.find({ 'subscriptionData.archived': { $ne: true } }, { fields: { _id: 1 } })
  inSlices(clients, ({ _id }) => recalculateComplianceClient(_id)).catch(error =>
    console.error('Could not recalculate the compliance of some clients:', error),
  )
})
