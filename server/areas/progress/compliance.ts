import type { CalEvent } from '@/both/contract/calEvents'
import { eventsAskingFor } from '@/both/eventKinds'
import { now } from '../../time/clock'
import { nextNight, onEvery } from '../../work/dueWork'
import { daysAfter } from '../../time/plannedDays'
import { inSlices } from '../../work/inSlices'
import { db } from '../../store/store'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'

/** What a client is asked to do. Whoever comes to a live session need not note it afterwards: it counts for nothing. */
const TASKS = eventsAskingFor('training', 'progress', 'answers')

interface Task {
  day: string
  completed: boolean
}

/**
 * The completed share, in per cent, of what was planned for the last days. As long as it is today where the client
 * lives, this day counts only what is done. Without a plan there is no share.
 */
function completedShare(tasks: readonly Task[], today: string, days: number) {
  const first = daysAfter(today, -days)
  const planned = tasks.filter(
    ({ day, completed }) => day >= first && (day < today || (completed && day === today)),
  )
  const { length: done } = planned.filter(({ completed }) => completed)
  return planned.length ? Math.round((100 * done) / planned.length) : undefined
}

/** To be called whenever something planned was completed. */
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
    // Nobody has missed what was planned when its day had passed.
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

/** So many the trainers' home shows, of all clients together: older ones of a client never come to light again. */
export const NEWEST_TASKS = 30

/** Tells the trainers' home what the client has done. */
function insertRecentTask(clientId: string, done: Done) {
  const older = db.RecentTasks.find({ clientId }, { sort: { date: -1 }, skip: NEWEST_TASKS - 1 })
  for (const { _id } of older) db.RecentTasks.remove(_id)
  const entry = { clientId, date: now() }
  if (typeof done === 'string') return db.RecentTasks.insert({ ...entry, type: done, title: '' })
  const { type, title } = done
  return db.RecentTasks.insert({ ...entry, type, title, ...('_id' in done && { calEventId: done._id }) })
}

/** The client has just done something. */
const markActive = (clientId: string) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.compliance = { ...subscriptionData.compliance, lastCalEventCompleted: now() }
  })

/**
 * What follows when a client has done something: a task of the calendar, which has been marked as completed before,
 * or measurements, photos and answers without one.
 */
export function followUp(clientId: string, done: Done) {
  markActive(clientId)
  if (typeof done !== 'string' && '_id' in done) recalculateComplianceClient(clientId)
  insertRecentTask(clientId, done)
}

// Whoever does nothing calls nothing, and yet falls behind.
onEvery('compliance', nextNight, () => {
  const clients = db.Clients.find({ 'subscriptionData.archived': { $ne: true } }, { fields: { _id: 1 } })
  inSlices(clients, ({ _id }) => recalculateComplianceClient(_id)).catch(error =>
    console.error('The compliance of some clients is of yesterday:', error),
  )
})
