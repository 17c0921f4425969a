import type { CalEvent } from '@/both/contract/calEvents'
import { archivingDate } from '../areas/programs/assignments'
import { planDelivery } from '../areas/tasks'
import { TEAM_EVENT_TYPES } from '../connection/shownPlan'
import { db } from '../store/store'
import { now } from '../time/clock'
import { zoneOf } from '../time/timeZones'
import { findDueTime, schedule } from '../work/dueWork'

/** Returns the assignment from which an event of a program comes, if there is only one that fits. */
function assignmentOf({ clientId, programOrigin, date }: CalEvent) {
  const programs = db.Clients.findOne(clientId)?.programs ?? []
  const fitting = programs.filter(
    held => held.idProgram === programOrigin && held.startDate <= date && date < held.endDate,
  )
  return fitting.length === 1 ? fitting[0]!.idClientProgram : undefined
}

/**
 * Adds the assignment to events that only stored their program. Without it, the events stayed on the calendar when the
 * program was removed, and came again with its next version.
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
 * Plans messages, forms, archivings and next programs that earlier versions have not stored as due work. Those whose
 * time has passed are left out.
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
