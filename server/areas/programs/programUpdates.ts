/** When a trainer changes a program, updates the calendars of the clients who follow it. */
import type { CalEvent } from '@/both/contract/calEvents'
import type { ProgramOfClient } from '@/both/contract/clients'
import type { DayTask, DayTaskOf, Program } from '@/both/contract/programs'
import { defineBulkWork } from '../../work/bulkWork'
import { db } from '../../store/store'
import { atLocal, dayIn } from '../../time/timeZones'
import { recalculateComplianceClient } from '../progress'
import { hasSameMessage } from '../tasks'
import {
  changeEntry,
  createEntry,
  stillApplies,
  isRunning,
  taskKey,
  createEvents,
  datedTasks,
  shortenEntry,
  removeEvent,
  type DatedTask,
} from './assignments'
import { giverOf, mustStay, moveNext } from './nextProgram'

const isSameTime = (one?: Date, other?: Date) => one?.getTime() === other?.getTime()
type Assignment = Pick<CalEvent, 'clientId' | 'idClientProgram'>

/**
 * Whether the event that adds the next program (`nextProgramStart`) still has to be created. This can be necessary
 * after its day has passed, if the trainer chooses the next program late.
 */
const isNextProgramMissing = ({ type }: DayTask, assignment: Assignment) =>
  type === 'nextProgramStart' && !db.CalEvents.find({ ...assignment, type }).some(mustStay)

/** Whether the next program was already added to the calendar. It must not be added twice. */
const wasNextAdded = ({ type }: DayTask, assignment: Assignment, { nextProgram }: Program) =>
  type === 'nextProgramStart' &&
  !!db.CalEvents.findOne({
    ...assignment,
    type,
    completed: true,
    nextProgramId: nextProgram?.nextProgramId,
  })

/** Changes the date of an event that has no hour. The date only determines the order of the events on a day. */
const setDate = ({ _id }: CalEvent, date: Date) =>
  db.CalEvents.change(_id, draft =>
    Object.assign(draft, { date, programTask: { ...draft.programTask!, date } }),
  )

/**
 * Updates a client's calendar to the new version of a program, from today on. Events that were completed, adapted,
 * moved or deleted for this client stay as they are. If the program was ended early, nothing is added after its end.
 */
export function updateClientProgram(clientId: string, entry: ProgramOfClient, program: Program, by: string) {
  const { timeZone, idClientProgram: assignmentId } = entry
  const today = atLocal(dayIn(timeZone), 0, timeZone)
  const assignment = { clientId, idClientProgram: assignmentId }
  const eventsByTask = new Map(
    db.CalEvents.find({ ...assignment, 'programTask.date': { $gte: today } }).map(event => [
      event.programTask!.id,
      event,
    ]),
  )
  const ofGroup = { ...assignment, calEventCommunityGroup: { $exists: true } }
  const { calEventCommunityGroup, communityOriginName, clientPublications } =
    db.CalEvents.findOne(ofGroup) ?? {}
  const plan = {
    program,
    clientId,
    start: dayIn(timeZone, entry.startDate),
    timeZone,
    assignmentId,
    by: giverOf(assignment) ?? by,
    ofGroup: { calEventCommunityGroup, communityOriginName, clientPublications },
    writerOf(message: DayTaskOf<'programMsg'>) {
      const event = eventsByTask.get(taskKey(message))
      return event && hasSameMessage(event, message) ? event.writtenBy : by
    },
  }
  const { name, weeksCounter, endDay, endDate } = shortenEntry(createEntry(plan), entry.takenFrom)

  const isWanted = ({ task, planned: { date } }: DatedTask) => {
    const isDue = date >= today || (endDate >= today && isNextProgramMissing(task, assignment))
    return isDue && stillApplies(entry, task, date) && !wasNextAdded(task, assignment, program)
  }
  const validEvents = new Set<CalEvent>()
  /**
   * Returns the event of a task, or undefined if the task needs a new event. In old data, several tasks can have the same
   * key. Each event is returned for only one of them.
   */
  const takeValidEvent = ({ task, day, planned: { date } }: DatedTask) => {
    const event = date < today ? undefined : eventsByTask.get(taskKey(task))
    if (!event || validEvents.has(event)) return undefined
    const { updatedAt, date: formerDate } = event.programTask!
    // After a change of the time zone, an event may have another time on the same day. Such an event does not have to
    // be replaced.
    const isOnTime = isSameTime(formerDate, date) || dayIn(timeZone, formerDate) === day
    if (!mustStay(event) && !(isOnTime && isSameTime(updatedAt, task.updatedAt))) return undefined
    validEvents.add(event)
    return event
  }
  const tasks = datedTasks(plan).map(task => ({ ...task, event: takeValidEvent(task) }))
  const newTasks = tasks.filter(task => !task.event && isWanted(task))
  const formerEvents = new Map(
    [...eventsByTask].filter(([, event]) => !mustStay(event) && !validEvents.has(event)),
  )

  for (const { event, day, planned } of tasks)
    if (event?.day === day && !mustStay(event) && !isSameTime(event.programTask!.date, planned.date))
      setDate(event, planned.date)
  // Removes the events that it replaces from `formerEvents`.
  createEvents({ ...plan, formerEvents }, newTasks)
  for (const event of formerEvents.values()) removeEvent(event)
  if (endDay! > dayIn(timeZone) && !isSameTime(endDate, entry.endDate)) moveNext(clientId, entry, endDay!, by)
  changeEntry(clientId, entry, { name, weeksCounter, endDay, endDate })
  recalculateComplianceClient(clientId)
}

/**
 * Updates a program on the calendars of many clients. Call `programUpdate.enqueue` in the transaction that stores the
 * changed program. `by`: the professional id of the trainer who has changed the program. `day`: the day of the change.
 */
export const programUpdate = defineBulkWork<
  { programId: string; by: string; day?: string },
  { clientId: string }
>(
  'renewProgram',
  // Work that an older version of the application has stored has no `day`.
  ({ programId, by, day = dayIn('UTC') }) =>
    ({ clientId }) => {
      const program = db.Programs.findOne(programId)
      const findEntries = () =>
        db.Clients.findOne(clientId)?.programs?.filter(isRunning(programId, day)) ?? []
      for (const { idClientProgram } of findEntries()) {
        // Reads the entry again. If a program is its own next program, the client has two entries for it, and the
        // update of the first entry may have moved the second entry.
        const entry = findEntries().find(each => each.idClientProgram === idClientProgram)
        if (program && entry) updateClientProgram(clientId, entry, program, by)
      }
    },
)
