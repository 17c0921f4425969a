import type { CalEvent } from '@/both/contract/calEvents'
import type { ProgramOfClient } from '@/both/contract/clients'
import type { DayTask, DayTaskOf, Program } from '@/both/contract/programs'
import { forMany } from '../../work/forMany'
import { db } from '../../store/store'
import { atLocal, dayIn } from '../../time/timeZones'
import { recalculateComplianceClient } from '../progress'
import { hasSameWords } from '../tasks'
import { changeEntry, entryOf, isKept, isRunning, keyOf, putTasks, shortened, takeOff } from './assignments'
import { giverOf, isOwn, moveNext } from './successors'

const isSameTime = (one?: Date, other?: Date) => one?.getTime() === other?.getTime()
type Assignment = Pick<CalEvent, 'clientId' | 'idClientProgram'>

/** What follows was chosen, or put earlier, when its day had gone by: it is announced at once, unless it was before. */
const isOwed = ({ type }: DayTask, assignment: Assignment) =>
  type === 'nextProgramStart' && !db.CalEvents.find({ ...assignment, type }).some(isOwn)

/** What follows was put already, and comes once, also where it has kept its days. */
const hasFollowed = ({ type }: DayTask, assignment: Assignment, { nextProgram }: Program) =>
  type === 'nextProgramStart' &&
  !!db.CalEvents.findOne({
    ...assignment,
    ...{ type, completed: true, nextProgramId: nextProgram?.nextProgramId },
  })

/** Its place among the tasks of its day. */
const setDate = ({ _id }: CalEvent, date: Date) =>
  db.CalEvents.change(_id, draft =>
    Object.assign(draft, { date, programTask: { ...draft.programTask!, date } }),
  )

/**
 * Brings the new version of a program to a client who follows it, from today on. What is done stays done, and what
 * somebody has adapted, moved or deleted for this client stays so, whatever changes in the program. Where it was taken
 * off from a day on, nothing comes back.
 */
export function renewProgram(clientId: string, entry: ProgramOfClient, program: Program, by: string) {
  const { timeZone, idClientProgram: assignmentId } = entry
  const today = atLocal(dayIn(timeZone), 0, timeZone)
  const assignment = { clientId, idClientProgram: assignmentId }
  const placed = new Map(
    db.CalEvents.find({ ...assignment, 'programTask.date': { $gte: today } }).map(event => [
      event.programTask!.id,
      event,
    ]),
  )
  const together = { ...assignment, calEventCommunityGroup: { $exists: true } }
  const { calEventCommunityGroup, communityOriginName, clientPublications } =
    db.CalEvents.findOne(together) ?? {}
  const plan = {
    ...{ program, clientId, start: dayIn(timeZone, entry.startDate), timeZone, assignmentId },
    by: giverOf(assignment) ?? by,
    ofGroup: { calEventCommunityGroup, communityOriginName, clientPublications },
    writerOf(message: DayTaskOf<'programMsg'>) {
      const event = placed.get(keyOf(message))
      return event && hasSameWords(event, message) ? event.writtenBy : by
    },
  }
  const { name, weeksCounter, endDay, endDate } = shortened(entryOf(plan), entry.takenFrom)
  putTasks(plan, (task, { date }, day) => {
    const event = placed.get(keyOf(task))
    const isDue = date >= today || (endDate >= today && isOwed(task, assignment))
    const isWanted = isDue && isKept(entry, task, date) && !hasFollowed(task, assignment, program)
    if (date < today || !event) return isWanted
    const { updatedAt, date: planned } = event.programTask!
    // The moment changes with the places where the client and the trainer are: an appointment stays where it was made.
    const isOnTime = isSameTime(planned, date) || dayIn(timeZone, planned) === day
    const stays = isOwn(event) || (isOnTime && isSameTime(updatedAt, task.updatedAt))
    if (stays) placed.delete(keyOf(task))
    if (stays && event.day === day && !isOwn(event) && !isSameTime(planned, date)) setDate(event, date)
    return !stays && isWanted
  })
  for (const event of placed.values()) if (!isOwn(event)) takeOff(event)
  if (endDay! > dayIn(timeZone) && !isSameTime(endDate, entry.endDate)) moveNext(clientId, entry, endDay!, by)
  changeEntry(clientId, entry, { name, weeksCounter, endDay, endDate })
  recalculateComplianceClient(clientId)
}

/**
 * To be noted together with the new version of a program, for those who follow it on this day; `by` is the professional
 * id of whoever has changed it. What they have of it is looked up in their turn: another group may ask for it by then.
 */
export const renewal = forMany<{ programId: string; by: string; day?: string }, { clientId: string }>(
  'renewProgram',
  // Older notes tell no day.
  ({ programId, by, day = dayIn('UTC') }) =>
    ({ clientId }) => {
      const program = db.Programs.findOne(programId)
      const running = () => db.Clients.findOne(clientId)?.programs?.filter(isRunning(programId, day)) ?? []
      for (const { idClientProgram } of running()) {
        // Where the same program follows, it may have moved along.
        const entry = running().find(held => held.idClientProgram === idClientProgram)
        if (program && entry) renewProgram(clientId, entry, program, by)
      }
    },
)
