import type { CalEvent } from '@/both/contract/calEvents'
import type { ProgramOfClient } from '@/both/contract/clients'
import type { Program } from '@/both/contract/programs'
import { forMany } from '../../work/forMany'
import { db } from '../../store/store'
import { atLocal, dayIn } from '../../time/timeZones'
import { isAdapted } from '../calendar'
import { recalculateComplianceClient } from '../progress'
import { changeEntry, entryOf, isKept, keyOf, putTasks, shortened, takeOff } from './assignments'

const isSameTime = (one?: Date, other?: Date) => one?.getTime() === other?.getTime()

/**
 * Brings the new version of a program to a client who follows it, from today on. What is done stays done, and what
 * somebody has adapted, moved or deleted for this client stays so, whatever changes in the program. Where it was taken
 * off from a day on, nothing comes back.
 */
export function renewProgram(clientId: string, entry: ProgramOfClient, program: Program, by: string) {
  const { timeZone, idClientProgram: assignmentId } = entry
  const today = atLocal(dayIn(timeZone), 0, timeZone)
  const placed = new Map(
    db.CalEvents.find({ clientId, idClientProgram: assignmentId, 'programTask.date': { $gte: today } }).map(
      event => [event.programTask!.id, event],
    ),
  )
  const together = { clientId, idClientProgram: assignmentId, calEventCommunityGroup: { $exists: true } }
  const { calEventCommunityGroup, communityOriginName, clientPublications } =
    db.CalEvents.findOne(together) ?? {}
  const plan = {
    ...{ program, clientId, by, start: dayIn(timeZone, entry.startDate), timeZone, assignmentId },
    ofGroup: { calEventCommunityGroup, communityOriginName, clientPublications },
  }
  const isOwn = (event: CalEvent) => event.completed || isAdapted(event)
  putTasks(plan, (task, { day, date }) => {
    const event = placed.get(keyOf(task))
    const isWanted = date >= today && isKept(entry, task, date)
    if (date < today || !event) return isWanted
    const { updatedAt, date: planned } = event.programTask!
    // The moment that stands for a day changes with the places where the client and the trainer are.
    const isOnTime = day ? dayIn(timeZone, planned) === day : isSameTime(planned, date)
    const stays = isOwn(event) || (isOnTime && isSameTime(updatedAt, task.updatedAt))
    if (stays) placed.delete(keyOf(task))
    return !stays && isWanted
  })
  for (const event of placed.values()) if (!isOwn(event)) takeOff(event)
  const { name, weeksCounter, endDay, endDate } = shortened(entryOf(plan), entry.takenFrom)
  changeEntry(clientId, entry, { name, weeksCounter, endDay, endDate })
  recalculateComplianceClient(clientId)
}

export interface Follower {
  clientId: string
  assignmentId: string
}

/** To be noted together with the new version of a program; `by` is the professional id of whoever has changed it. */
export const renewal = forMany<{ programId: string; by: string }, Follower>(
  'renewProgram',
  ({ programId, by }) => {
    const program = db.Programs.findOne(programId)
    return (
      program &&
      (({ clientId, assignmentId }) => {
        const { programs = [] } = db.Clients.findOne(clientId) ?? {}
        const entry = programs.find(held => held.idClientProgram === assignmentId)
        if (entry && !entry.removed) renewProgram(clientId, entry, program, by)
      })
    )
  },
)
