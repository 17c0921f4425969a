import type { CalEvent } from '@/both/contract/calEvents'
import { archivingDate } from '../areas/programs/assignments'
import { planDelivery } from '../areas/tasks'
import { TEAM_EVENT_TYPES } from '../rights/shownPlan'
import { db } from '../store/store'
import { now } from '../time/clock'
import { zoneOf } from '../time/timeZones'
import { findDueTime, schedule } from '../work/dueWork'

/**
 * Returns the `idClientProgram` of the client's program from which an event comes. Returns undefined if the event could
 * come from several programs of the client, or from none.
 */
function assignmentOf({ clientId, programOrigin, date }: CalEvent) {
  const programs = db.Clients.findOne(clientId)?.programs ?? []
  const fitting = programs.filter(
    held => held.idProgram === programOrigin && held.startDate <= date && date < held.endDate,
  )
  return fitting.length === 1 ? fitting[0]!.idClientProgram : undefined
}

/**
 * Adds `idClientProgram` to events that come from a program of the client. Without this id, the events stayed on the
 * calendar when the program was removed.
 */
export function addAssignments() {
  for (const event of db.CalEvents.find({ programOrigin: { $ne: null }, idClientProgram: null })) {
    const idClientProgram = assignmentOf(event)
    if (idClientProgram) db.CalEvents.change(event._id, draft => Object.assign(draft, { idClientProgram }))
  }
}

const isComing = (event: CalEvent) => {
  if (event.type !== 'archiveClient') return event.date > now()
  const zone = zoneOf(db.Clients.findOne(event.clientId)?.userId)
  return Number(event.days) >= 0 && archivingDate(event, zone) > now()
}

/**
 * Adds the missing due work for messages, forms, archivings and next programs on clients' calendars. Events in the past
 * are left out.
 */
export function scheduleComingEvents() {
  const open = { completed: { $ne: true }, removed: { $ne: true } }
  for (const event of db.CalEvents.find({ type: { $in: TEAM_EVENT_TYPES }, ...open }).filter(isComing)) {
    const next = db.Programs.findOne(event.programOrigin ?? '')?.nextProgram?.nextProgramId
    db.CalEvents.change(event._id, draft => {
      draft.completed = false
      if (event.type === 'nextProgramStart') draft.nextProgramId ??= next
    })
    planDelivery(db.CalEvents.findOne(event._id)!)
  }
  const leaving = {
    'subscriptionData.archivedAt': { $gt: now() },
    'subscriptionData.archived': { $ne: true },
  }
  for (const { _id, subscriptionData } of db.Clients.find(leaving))
    if (!findDueTime('archiveClient', _id))
      schedule({ kind: 'archiveClient', key: _id, at: subscriptionData.archivedAt!, payload: _id })
}
