/**
 * Adds training programs to the calendars of clients, and removes them. Each task of a program becomes an event
 * (`CalEvents`) of the client. Each time a client gets a program, an assignment is added to the client's `programs`.
 * All events of this assignment store its id (`idClientProgram`).
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client, ProgramOfClient } from '@/both/contract/clients'
import type { DayTask, DayTaskOf, Program } from '@/both/contract/programs'
import { randomId } from '@/both/ids'
import { tasksByDay } from '@/both/programWeeks'
import { now } from '../../time/clock'
import { daysAfter, dayWithMoment, fromDay, type LocalDay, type Planned } from '../../time/plannedDays'
import { db } from '../../store/store'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'
import { leaveSession, setParticipants, updateCalendars } from '../agenda'
import { planDelivery, restoreEvent, removeFromCalendar } from '../tasks'
import { recalculateComplianceClient } from '../progress'
import { eventOf } from './taskEvents'

/** A program for a client, with everything that is needed to create its events. */
interface Plan {
  program: Program
  clientId: string
  /** The professional id of the trainer who gives the program. */
  by: string
  /** The first day, such as 2027-01-31. */
  start: string
  timeZone: string
  assignmentId: string
  /** Set if the client gets the program as a member of this group. */
  ofGroup?: OfGroup
  /** If the program was changed: the events that are no longer valid, by the id of their task. */
  formerEvents?: Map<string, CalEvent>
  /**
   * Returns the professional id of the author of a message, or undefined if the author is the trainer who gives the
   * program.
   */
  writerOf?: (message: DayTaskOf<'programMsg'>) => string | undefined
}
type OfGroup = Pick<CalEvent, 'calEventCommunityGroup' | 'communityOriginName' | 'clientPublications'>

const userOf = (professionalId: string) => db.Professionals.findOne(professionalId)?.userId
const lengthOf = ({ program }: Program) => program?.weeks.length ?? 0
/**
 * Returns the key that connects a task with its events on calendars. Tasks in old data have no id, so their type is
 * used.
 */
export const taskKey = ({ id, type }: DayTask) => id ?? type

export const createEntry = (plan: Plan): ProgramOfClient => {
  const { program, start, timeZone } = plan
  const weeksCounter = lengthOf(program)
  const endDay = daysAfter(start, 7 * weeksCounter)
  return {
    idProgram: program._id,
    idClientProgram: plan.assignmentId,
    name: program.name,
    weeksCounter,
    startDay: start,
    startDate: atLocal(start, 12, timeZone),
    endDay,
    endDate: atLocal(endDay, 12, timeZone),
    timeZone,
    removed: false,
  }
}

const startsOn =
  (programId: string, start: string) =>
  ({ idProgram, timeZone, startDate }: ProgramOfClient) =>
    idProgram === programId && dayIn(timeZone, startDate) === start

/**
 * Whether the client already has the program with the first day `start`. If the program was given again, every event
 * would appear twice. Ignores the assignment with the id `assignmentId`.
 */
export const hasProgram = (
  { programs = [] }: Client,
  { programId, start, assignmentId }: { programId: string; start: string; assignmentId: string },
) =>
  programs
    .filter(startsOn(programId, start))
    .some(
      ({ idClientProgram, removed, takenFrom }) => idClientProgram !== assignmentId && !removed && !takenFrom,
    )

type GivenProgram = Omit<Plan, 'assignmentId' | 'timeZone'> & {
  assignmentId?: string
  /** If true, no events are created for days before today. */
  isLate?: boolean
}
/**
 * Adds a program to a client's calendar, unless the client already has the program with the same first day. If the
 * program was removed from the calendar before, its completed, adapted and deleted events stay as they are. Call it
 * inside a transaction.
 */
export function giveProgram(given: GivenProgram) {
  const { clientId, by, start, program, isLate, assignmentId = randomId() } = given
  const client = db.Clients.findOne(clientId)!
  if (hasProgram(client, { programId: program._id, start, assignmentId })) return
  const { userId, programs: entries = [] } = client
  if (entries.some(({ idClientProgram, leftGroup }) => idClientProgram === assignmentId && !leftGroup)) return
  const plan = { ...given, assignmentId, timeZone: zoneOf(userId, userOf(by)) }
  const earlier = entries.filter(startsOn(program._id, start))
  for (const { idClientProgram } of earlier) reassignEvents(clientId, idClientProgram, plan)
  db.Clients.change(clientId, draft => {
    draft.programs = [...entries.filter(entry => !earlier.includes(entry)), createEntry(plan)]
  })
  const plannedTasks = new Set(
    db.CalEvents.find({ clientId, idClientProgram: assignmentId }).map(event => event.programTask?.id),
  )
  const today = atLocal(dayIn(plan.timeZone), 0, plan.timeZone)
  const isDue = ({ type }: DayTask, date: Date) => !isLate || date >= today || type === 'nextProgramStart'
  const isMissing = ({ task, planned }: DatedTask) =>
    !plannedTasks.has(taskKey(task)) && isDue(task, planned.date)
  createEvents(plan, datedTasks(plan).filter(isMissing))
  recalculateComplianceClient(clientId)
}

/**
 * Connects a client's events with another assignment (`idClientProgram`) of the same program, for example if the client
 * now follows the program in another group.
 */
export function reassignEvents(
  clientId: string,
  idClientProgram: string,
  { assignmentId, ofGroup }: Pick<Plan, 'assignmentId' | 'ofGroup'>,
) {
  for (const { _id } of db.CalEvents.find({ clientId, idClientProgram })) {
    db.CalEvents.change(_id, event => {
      event.idClientProgram = assignmentId
      const { calEventCommunityGroup: groupId, completed, removed } = event
      const isOfOther = !!ofGroup && !!groupId && groupId !== ofGroup.calEventCommunityGroup
      // A completed event keeps its former group, which may see the result.
      if (isOfOther && !completed && !removed)
        Object.assign(event, ofGroup, { calEventCommunityOrigin: undefined })
    })
  }
}

/**
 * Whether it is too late for a task. This applies to forms and messages of past days, and to an archiving whose time
 * has passed.
 */
const isTooLate = (task: DayTask, { day, date }: Planned, zone: string, isPast: boolean) =>
  task.type === 'archiveClient'
    ? archivingDate({ day, date, days: task.days }, zone) < now()
    : isPast && (task.type === 'programForm' || task.type === 'programMsg')
/**
 * Returns when the event archives the client: `days` days after the day of the event, at the end of that day in the
 * client's time zone.
 */
export const archivingDate = ({ day, date, days }: Planned & Pick<CalEvent, 'days'>, zone: string) =>
  atLocal(daysAfter(day ?? dayIn(zone, date), Number(days) + 1), 0, zone)

/** Returns the events that were adapted for this client before the program was removed, by the id of their task. */
const findAdaptedEvents = ({ clientId, assignmentId: idClientProgram }: Plan) => {
  const adaptedEvents = {
    clientId,
    idClientProgram,
    removed: true,
    adapted: true,
    formerTask: { $exists: true },
  }
  const events = db.CalEvents.find({ ...adaptedEvents, type: { $ne: 'liveSession' } })
  return new Map(events.map(event => [event.formerTask!, event]))
}

/** A task of a program, with its day and time on the client's calendar. */
export interface DatedTask {
  task: DayTask
  /** The day of the task in the program. An event that was adapted for the client can be on another day. */
  day: string
  planned: Planned
  /** The event that was adapted for this client before the program was removed. */
  adapted?: CalEvent
}
/** Returns all tasks of the program. Does not change anything. */
export function datedTasks(plan: Plan): DatedTask[] {
  const { program, start, timeZone: zone } = plan
  const [adaptedEvents, trainerZone] = [findAdaptedEvents(plan), zoneOf(userOf(plan.by))]
  return tasksByDay(program.program?.weeks ?? []).flatMap((tasks, index) => {
    if (!tasks.length) return []
    const ofDay = dayWithMoment(daysAfter(start, index), [zone, trainerZone])
    return tasks.map((task, place) => {
      // Tasks in old data have no id, so an event that was adapted for the client cannot be found by its task.
      const adapted = task.id ? adaptedEvents.get(task.id) : undefined
      const planned = adapted ?? dateOf(task, { ...ofDay, place }, zone, trainerZone)
      return { task, day: ofDay.day, planned, adapted }
    })
  })
}

/**
 * Creates an event for each task. If the event was adapted for this client before the program was removed, that event is
 * restored instead.
 */
export function createEvents(plan: Plan, tasks: readonly DatedTask[]) {
  const { timeZone: zone } = plan
  const today = dayIn(zone)
  for (const { task, planned, adapted } of tasks) {
    const isPast = (planned.day ?? dayIn(zone, planned.date)) < today
    if (isTooLate(task, planned, zone, isPast)) continue
    if (adapted) restoreForProgram(plan, adapted)
    else createEvent(plan, task, planned)
  }
}

const NO_GROUP = {
  calEventCommunityGroup: undefined,
  communityOriginName: undefined,
  clientPublications: undefined,
  calEventCommunityOrigin: undefined,
}
/** Restores a removed event when the client gets the program again. The trainer and the group may be different now. */
function restoreForProgram({ by, ofGroup }: Plan, event: CalEvent) {
  restoreEvent(event)
  const isOfOther = event.calEventCommunityGroup !== ofGroup?.calEventCommunityGroup
  const isTrained = event.type === 'workout' || event.type === 'cardio'
  db.CalEvents.change(event._id, draft =>
    Object.assign(draft, { professionalId: by }, isOfOther && { ...NO_GROUP, ...(isTrained && ofGroup) }),
  )
  planDelivery(db.CalEvents.findOne(event._id)!)
}

/**
 * Returns the day and the time of an event. The hour of a live session is in the trainer's time zone, the hour of a
 * message in the client's time zone. Other tasks have no hour. Their times are one millisecond apart, which keeps the
 * order of the program.
 */
const dateOf = (
  task: DayTask,
  { day, date, place }: Required<Planned> & { place: number },
  zone: string,
  trainerZone: string,
): Planned => {
  if (task.type === 'liveSession') {
    const [hours, minutes] = task.session.date.split(':').map(Number)
    return { date: atLocal(day, hours! + minutes! / 60, trainerZone) }
  }
  if (task.type === 'programMsg') return { date: atLocal(day, Number(task.time), zone) }
  return { day, date: new Date(date.getTime() + place) }
}

function createEvent(plan: Plan, task: DayTask, planned: Planned) {
  const { date } = planned
  const origin = {
    programOrigin: plan.program._id,
    idClientProgram: plan.assignmentId,
    programTask: { id: taskKey(task), updatedAt: task.updatedAt, date },
  }
  if (task.type === 'liveSession') {
    const event = db.CalEvents.findOne({ 'payload._id': createSession(plan, task, date) })!
    db.CalEvents.change(event._id, draft => Object.assign(draft, origin))
    return
  }
  const eventId = db.CalEvents.insert({
    ...eventOf(task, plan.program),
    ...origin,
    ...((task.type === 'workout' || task.type === 'cardio') && plan.ofGroup),
    clientId: plan.clientId,
    professionalId: plan.by,
    ...(task.type === 'programMsg' && { writtenBy: plan.writerOf?.(task) }),
    ...planned,
    completed: false,
    removed: false,
    createdAt: now(),
    updatedAt: now(),
    ...takeFormerEvent(plan, task, planned),
  })
  planDelivery(db.CalEvents.findOne(eventId)!)
}

/**
 * If the program was changed, deletes the event that the task had on this day, and returns the fields that the new event
 * keeps: the id, because the client's device stores unsaved results and answers under it, and the group and the post in
 * which the result appears. Tasks in old data have no id, so their events always get a new id.
 */
function takeFormerEvent({ formerEvents }: Plan, { id = '', type }: DayTask, { day }: Planned) {
  const former = formerEvents?.get(id)
  if (!former || former.type !== type || former.day !== day) return undefined
  formerEvents!.delete(id)
  db.CalEvents.remove(former._id)
  const { _id, calEventCommunityGroup, communityOriginName, clientPublications } = former
  const { calEventCommunityOrigin } = former
  return { _id, calEventCommunityGroup, communityOriginName, clientPublications, calEventCommunityOrigin }
}

/**
 * Creates a live session for a task of a program, and returns its id. The session also appears in the agenda of the
 * trainer.
 */
function createSession({ program, clientId, by }: Plan, { session }: DayTaskOf<'liveSession'>, date: Date) {
  const { title, details, duration, sessionType, joinURL, source, categorySession } = session
  const createdAt = now()
  const newSession = {
    title,
    details,
    duration,
    sessionType,
    joinURL,
    source,
    categorySession,
    _id: randomId(),
    owner: by,
    date,
    public: false,
    programOrigin: program._id,
    removed: false,
    createdAt,
    updatedAt: createdAt,
  }
  setParticipants(newSession, [clientId])
  const sessionId = db.LiveSessions.insert(newSession)
  updateCalendars(sessionId)
  return sessionId
}

/**
 * Removes an event from a calendar. If the event is a live session, also removes the client from the session. The
 * session is deleted if a program has created it and nobody else takes part.
 */
export function removeEvent(event: CalEvent) {
  const { type, payload, clientId } = event
  removeFromCalendar(event)
  if (type === 'liveSession' && payload?._id) cancelSession(payload._id, clientId)
}
function cancelSession(sessionId: string, clientId: string) {
  leaveSession(sessionId, clientId)
  const session = db.LiveSessions.findOne(sessionId)
  if (session?.programOrigin && !session.participants?.length) {
    db.LiveSessions.change(sessionId, draft => Object.assign(draft, { removed: true, updatedAt: now() }))
  }
}

const eventsOf = (clientId: string, { idClientProgram }: ProgramOfClient, more = {}) =>
  db.CalEvents.find({ clientId, idClientProgram, removed: { $ne: true }, ...more })

export const changeEntry = (
  clientId: string,
  { idClientProgram }: ProgramOfClient,
  changes: Partial<ProgramOfClient>,
) =>
  db.Clients.change(clientId, ({ programs = [] }) => {
    const entry = programs.find(program => program.idClientProgram === idClientProgram)
    if (entry) Object.assign(entry, changes)
  })

/** The types of tasks that are removed when a program is ended early. */
const FINAL_TASKS: readonly DayTask['type'][] = ['nextProgramStart', 'archiveClient']
/**
 * Whether a task is still part of the client's program. If the program was ended early, the tasks from `takenFrom` on
 * are no longer part of it.
 */
export const stillApplies = ({ takenFrom }: ProgramOfClient, { type }: DayTask, date: Date) =>
  !takenFrom || (date < takenFrom && !FINAL_TASKS.includes(type))

const WEEK = 7 * 24 * 3_600_000
/**
 * Returns `entry` with `takenFrom` as the end of the program. If the program already ends before `takenFrom`, `entry`
 * does not change.
 */
export const shortenEntry = (entry: ProgramOfClient, takenFrom?: Date): ProgramOfClient => {
  if (!takenFrom || takenFrom >= entry.endDate) return entry
  const weeksCounter = Math.ceil((takenFrom.getTime() - entry.startDate.getTime()) / WEEK)
  return { ...entry, takenFrom, endDay: dayIn(entry.timeZone, takenFrom), endDate: takenFrom, weeksCounter }
}

/**
 * Whether an event is a live session that has begun. Such events are never removed: they show who attended, and which
 * voucher has paid.
 */
export const isStartedSession = ({ type, date }: CalEvent) => type === 'liveSession' && date <= now()

/**
 * Removes a program from a client's calendar, or only the part from `first` on. Completed events, live sessions that
 * have begun, and events accepted by `keepsEvent` are not removed. Call it inside a transaction.
 */
export function removeClientProgram(
  clientId: string,
  entry: ProgramOfClient,
  first?: LocalDay,
  keepsEvent = (_event: CalEvent) => false,
) {
  const from = first && atLocal(first.today, 0, entry.timeZone)
  const later = first && { $or: [fromDay(first), { type: { $in: FINAL_TASKS } }] }
  for (const event of eventsOf(clientId, entry, { completed: false, ...later }))
    if (!isStartedSession(event) && !keepsEvent(event)) removeEvent(event)
  const isCut = from && entry.startDate < from
  changeEntry(clientId, entry, isCut ? shortenEntry(entry, from) : { removed: true })
  recalculateComplianceClient(clientId)
}

/** Whether the client has the program on the calendar on this day or later. */
export const isRunning =
  (programId: string, today: string) =>
  ({ idProgram, removed, timeZone, endDate }: ProgramOfClient) =>
    idProgram === programId && !removed && dayIn(timeZone, endDate) > today
