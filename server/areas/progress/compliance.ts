import type { CalEvent, CalEventType } from '@/both/contract/calEvents'
import { now } from '../../clock'
import { nextNight, onEvery } from '../../dueWork'
import { inSlices } from '../../store/inSlices'
import { db } from '../../store/store'

const HOUR = 3_600_000
const DAY = 24 * HOUR

/** What a client is asked to do. Whoever comes to a live session need not note it afterwards: it counts for nothing. */
const TASKS: CalEventType[] = ['workout', 'cardio', 'bodyStats', 'bodyPhoto', 'videoSession', 'programForm']

/**
 * The completed share, in per cent, of what was planned for the last days. The tasks of a day lie at its noon, so
 * half a day later its end has come where the client lives: until then, today counts only what is done. Without a
 * plan there is no share.
 */
function completedShare(events: readonly Pick<CalEvent, 'date' | 'completed'>[], days: number) {
  const dayEnded = now().getTime() - 12 * HOUR
  const planned = events.filter(({ date, completed }) => {
    const time = date.getTime()
    return time > dayEnded - days * DAY && (time <= dayEnded || (completed && time <= dayEnded + DAY))
  })
  const { length: done } = planned.filter(({ completed }) => completed)
  return planned.length ? Math.round((100 * done) / planned.length) : undefined
}

/** To be called whenever something planned was completed. */
export function recalculateComplianceClient(clientId: string) {
  const since = new Date(now().getTime() - 31 * DAY)
  const planned = { clientId, type: { $in: TASKS }, removed: { $ne: true }, date: { $gt: since } }
  const events = db.CalEvents.find(planned, { fields: { date: 1, completed: 1 } })
  const [week, month] = [completedShare(events, 7), completedShare(events, 30)]
  const { compliance } = db.Clients.findOne(clientId)?.subscriptionData ?? {}
  if (compliance?.week === week && compliance?.month === month) return
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.compliance = { ...subscriptionData.compliance, week, month }
  })
}

type Done = CalEvent | 'bodyStats' | 'bodyPhoto'

/** Tells the trainers' home what the client has done. */
function insertRecentTask(clientId: string, done: Done) {
  const entry = { clientId, date: now() }
  if (typeof done === 'string') return db.RecentTasks.insert({ ...entry, type: done, title: '' })
  const { _id: calEventId, type, title } = done
  return db.RecentTasks.insert({ ...entry, type, title, calEventId })
}

/** The client has just done something. */
const markActive = (clientId: string) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.compliance = { ...subscriptionData.compliance, lastCalEventCompleted: now() }
  })

/**
 * What follows when a client has done something: a task of the calendar, which has been marked as completed before,
 * or measurements and photos without one.
 */
export function followUp(clientId: string, done: Done) {
  markActive(clientId)
  if (typeof done !== 'string') recalculateComplianceClient(clientId)
  insertRecentTask(clientId, done)
}

// Whoever does nothing calls nothing, and yet falls behind.
onEvery('compliance', nextNight, () => {
  const clients = db.Clients.find({ 'subscriptionData.archived': { $ne: true } }, { fields: { _id: 1 } })
  inSlices(clients, ({ _id }) => recalculateComplianceClient(_id)).catch(error =>
    console.error('The compliance of some clients is of yesterday:', error),
  )
})
