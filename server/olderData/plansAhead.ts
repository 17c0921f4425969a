import type { CalEvent } from '@/both/contract/calEvents'
import { archivingDate } from '../areas/programs/assignments'
import { planDelivery } from '../areas/tasks'
import { OF_THE_TEAM } from '../connection/shownPlan'
import { db } from '../store/store'
import { now } from '../time/clock'
import { zoneOf } from '../time/timeZones'
import { plannedFor, schedule } from '../work/dueWork'

/** The assignment by which a task of a program has come, where only one can have brought it. */
function assignmentOf({ clientId, programOrigin, date }: CalEvent) {
  const programs = db.Clients.findOne(clientId)?.programs ?? []
  const fitting = programs.filter(
    held => held.idProgram === programOrigin && held.startDate <= date && date < held.endDate,
  )
  return fitting.length === 1 ? fitting[0]!.idClientProgram : undefined
}

/** Tasks that told their program alone stayed when it was taken off, and came twice with its next version. */
export function nameAssignments() {
  for (const event of db.CalEvents.find({ programOrigin: { $ne: null }, idClientProgram: null })) {
    const idClientProgram = assignmentOf(event)
    if (idClientProgram) db.CalEvents.change(event._id, draft => Object.assign(draft, { idClientProgram }))
  }
}

const isAhead = (event: CalEvent) => {
  if (event.type !== 'archiveClient') return event.date > now()
  const zone = zoneOf(db.Clients.findOne(event.clientId)?.userId)
  return Number(event.days) >= 0 && archivingDate(event, zone) > now()
}

/** What was to happen by itself, and nobody had noted as due. What is past stays past. */
export function planWhatIsAhead() {
  const open = { completed: { $ne: true }, removed: { $ne: true } }
  for (const event of db.CalEvents.find({ type: { $in: OF_THE_TEAM }, ...open }).filter(isAhead)) {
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
    if (!plannedFor('archiveClient', _id))
      schedule({ kind: 'archiveClient', key: _id, at: subscriptionData.archivedAt!, payload: _id })
}
