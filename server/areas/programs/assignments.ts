import type { CalEvent } from '@/both/contract/calEvents'
import type { Client, ProgramOfClient } from '@/both/contract/clients'
import type { DayTask, DayTaskOf, Program } from '@/both/contract/programs'
import { randomId } from '@/both/ids'
import { tasksByDay } from '@/both/programWeeks'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { daysAfter, forDay, fromDay, type Here, type Planned } from '../../time/plannedDays'
import { db } from '../../store/store'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'
import { leaveSession, setParticipants, updateCalendars } from '../agenda'
import { planDelivery, restore, withdraw } from '../tasks'
import { recalculateComplianceClient } from '../progress'
import { eventOf } from './taskEvents'

/** A client's program, with what has to be known to put it onto the calendar. */
interface Plan {
  program: Program
  clientId: string
  /** The professional id of whoever gives it. */
  by: string
  /** Its first day, as 2027-01-31. */
  start: string
  timeZone: string
  assignmentId: string
  /** The group that trains by it together. */
  ofGroup?: OfGroup
  /** Who says a message that is not in the giver's own words. */
  writerOf?: (message: DayTaskOf<'programMsg'>) => string | undefined
}
type OfGroup = Pick<CalEvent, 'calEventCommunityGroup' | 'communityOriginName' | 'clientPublications'>

const userOf = (professionalId: string) => db.Professionals.findOne(professionalId)?.userId
const lengthOf = ({ program }: Program) => program?.weeks.length ?? 0
/** By this, a task is known again on a calendar and in the next version of its program. */
export const keyOf = ({ id, type }: DayTask) => id ?? type

export const entryOf = (plan: Plan): ProgramOfClient => {
  const { program, start, timeZone } = plan
  const weeksCounter = lengthOf(program)
  const endDay = daysAfter(start, 7 * weeksCounter)
  return {
    idProgram: program._id,
    idClientProgram: plan.assignmentId,
    name: program.name,
    weeksCounter,
    ...{ startDay: start, startDate: atLocal(start, 12, timeZone) },
    ...{ endDay, endDate: atLocal(endDay, 12, timeZone) },
    timeZone,
    removed: false,
  }
}

const isFrom =
  (programId: string, start: string) =>
  ({ idProgram, timeZone, startDate }: ProgramOfClient) =>
    idProgram === programId && dayIn(timeZone, startDate) === start

/** Given once more for the same day, everything would stand on the calendar twice. */
export const hasAlready = (
  { programs = [] }: Client,
  { programId, start, assignmentId }: { programId: string; start: string; assignmentId: string },
) =>
  programs
    .filter(isFrom(programId, start))
    .some(
      ({ idClientProgram, removed, takenFrom }) => idClientProgram !== assignmentId && !removed && !takenFrom,
    )
export const refuseSecond = () =>
  refuse('programThere', 'Este programa ya está en el calendario desde ese mismo día.')

type Given = Omit<Plan, 'assignmentId' | 'timeZone'> & {
  assignmentId?: string
  /** Without what was to be done before today. */
  isLate?: boolean
}
/**
 * Puts a program on a client's calendar, unless it is there from that day on. Where it was there before, it goes on:
 * what is done, adapted or deleted stays so. Belongs into a transaction.
 */
export function giveProgram(given: Given) {
  const { clientId, by, start, program, isLate, assignmentId = randomId() } = given
  const client = db.Clients.findOne(clientId)!
  if (hasAlready(client, { programId: program._id, start, assignmentId })) return
  const { userId, programs: held = [] } = client
  if (held.some(({ idClientProgram, leftGroup }) => idClientProgram === assignmentId && !leftGroup)) return
  const plan = { ...given, assignmentId, timeZone: zoneOf(userId, userOf(by)) }
  const earlier = held.filter(isFrom(program._id, start))
  for (const { idClientProgram } of earlier) passEvents(clientId, idClientProgram, plan)
  db.Clients.change(clientId, draft => {
    draft.programs = [...held.filter(entry => !earlier.includes(entry)), entryOf(plan)]
  })
  const placed = new Set(
    db.CalEvents.find({ clientId, idClientProgram: assignmentId }).map(event => event.programTask?.id),
  )
  const today = atLocal(dayIn(plan.timeZone), 0, plan.timeZone)
  const isDue = ({ type }: DayTask, date: Date) => !isLate || date >= today || type === 'nextProgramStart'
  putTasks(plan, (task, { date }) => !placed.has(keyOf(task)) && isDue(task, date))
  recalculateComplianceClient(clientId)
}

/** What stands on a calendar by one assignment of a program belongs to another one from now on. */
export function passEvents(
  clientId: string,
  idClientProgram: string,
  { assignmentId, ofGroup }: Pick<Plan, 'assignmentId' | 'ofGroup'>,
) {
  for (const { _id } of db.CalEvents.find({ clientId, idClientProgram })) {
    db.CalEvents.change(_id, event => {
      event.idClientProgram = assignmentId
      const { calEventCommunityGroup: groupId, completed, removed } = event
      const isOfOther = !!ofGroup && !!groupId && groupId !== ofGroup.calEventCommunityGroup
      // A result stays with the group to which it was shown.
      if (isOfOther && !completed && !removed)
        Object.assign(event, ofGroup, { calEventCommunityOrigin: undefined })
    })
  }
}

/** Nobody gets the messages of last week; the welcome of this morning still comes. */
const comesTooLate = (task: DayTask, { day, date }: Planned, zone: string, isPast: boolean) =>
  task.type === 'archiveClient'
    ? archivingDate({ day, date, days: task.days }, zone) < now()
    : isPast && (task.type === 'programForm' || task.type === 'programMsg')
/** So many days later, when that day is over where the client lives. */
export const archivingDate = ({ day, date, days }: Planned & Pick<CalEvent, 'days'>, zone: string) =>
  atLocal(daysAfter(day ?? dayIn(zone, date), Number(days) + 1), 0, zone)

/** What was adapted for this client when the program was taken off, by the tasks for which it stood. */
const adaptedBefore = ({ clientId, assignmentId: idClientProgram }: Plan) => {
  const takenOff = { clientId, idClientProgram, removed: true, adapted: true, formerTask: { $exists: true } }
  const events = db.CalEvents.find({ ...takenOff, type: { $ne: 'liveSession' } })
  return new Map(events.map(event => [event.formerTask!, event]))
}

/** One event for each task that is wanted, on its day of the program and at its hour, or as it was adapted before. */
export function putTasks(plan: Plan, isWanted = (_task: DayTask, _planned: Planned, _day: string) => true) {
  const { program, start, timeZone: zone } = plan
  const [adapted, trainers, today] = [adaptedBefore(plan), zoneOf(userOf(plan.by)), dayIn(zone)]
  tasksByDay(program.program?.weeks ?? []).forEach((tasks, index) => {
    if (!tasks.length) return
    const ofDay = forDay(daysAfter(start, index), [zone, trainers])
    tasks.forEach((task, place) => {
      // Older tasks without an id are not told apart.
      const before = task.id ? adapted.get(task.id) : undefined
      const planned = before ?? dateOf(task, { ...ofDay, place }, zone, trainers)
      const day = before ? (before.day ?? dayIn(zone, before.date)) : ofDay.day
      if (!isWanted(task, planned, ofDay.day) || comesTooLate(task, planned, zone, day < today)) return
      if (before) putBack(plan, before)
      else putTask(plan, task, planned)
    })
  })
}

const NO_GROUP = {
  calEventCommunityGroup: undefined,
  communityOriginName: undefined,
  clientPublications: undefined,
  calEventCommunityOrigin: undefined,
}
/** It belongs to whoever gives the program now, and to the group that trains by it now. */
function putBack({ by, ofGroup }: Plan, event: CalEvent) {
  restore(event)
  const isOfOther = event.calEventCommunityGroup !== ofGroup?.calEventCommunityGroup
  const isTrained = event.type === 'workout' || event.type === 'cardio'
  db.CalEvents.change(event._id, draft =>
    Object.assign(draft, { professionalId: by }, isOfOther && { ...NO_GROUP, ...(isTrained && ofGroup) }),
  )
  planDelivery(db.CalEvents.findOne(event._id)!)
}

/**
 * Sessions are held at the hour of whoever leads them, all the rest follows the client's clock. What has no hour is
 * later by a millisecond for each place, and so keeps the order that it has in the program.
 */
const dateOf = (
  task: DayTask,
  { day, date, place }: Required<Planned> & { place: number },
  zone: string,
  trainers: string,
): Planned => {
  if (task.type === 'liveSession') {
    const [hours, minutes] = task.session.date.split(':').map(Number)
    return { date: atLocal(day, hours! + minutes! / 60, trainers) }
  }
  if (task.type === 'programMsg') return { date: atLocal(day, Number(task.time), zone) }
  return { day, date: new Date(date.getTime() + place) }
}

function putTask(plan: Plan, task: DayTask, planned: Planned) {
  const { date } = planned
  const origin = {
    programOrigin: plan.program._id,
    idClientProgram: plan.assignmentId,
    programTask: { id: keyOf(task), updatedAt: task.updatedAt, date },
  }
  if (task.type === 'liveSession') {
    const event = db.CalEvents.findOne({ 'payload._id': holdSession(plan, task, date) })!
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
    ...{ completed: false, removed: false, createdAt: now(), updatedAt: now() },
  })
  planDelivery(db.CalEvents.findOne(eventId)!)
}

/** The session stands on the trainer's agenda, too. */
function holdSession({ program, clientId, by }: Plan, { session }: DayTaskOf<'liveSession'>, date: Date) {
  const { title, details, duration, sessionType, joinURL, source, categorySession } = session
  const moment = now()
  const held = {
    ...{ title, details, duration, sessionType, joinURL, source, categorySession },
    ...{ _id: randomId(), owner: by, date, public: false, programOrigin: program._id },
    ...{ removed: false, createdAt: moment, updatedAt: moment },
  }
  setParticipants(held, [clientId])
  const sessionId = db.LiveSessions.insert(held)
  updateCalendars(sessionId)
  return sessionId
}

/** Takes an event off a calendar, with all that would have followed from it. */
export function takeOff(event: CalEvent) {
  const { type, payload, clientId } = event
  withdraw(event)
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

/** What would still follow from a program that was taken off. */
const ENDINGS: readonly DayTask['type'][] = ['nextProgramStart', 'archiveClient']
/** Whether a task still belongs to what the client keeps of the program. */
export const isKept = ({ takenFrom }: ProgramOfClient, { type }: DayTask, date: Date) =>
  !takenFrom || (date < takenFrom && !ENDINGS.includes(type))

const WEEK = 7 * 24 * 3_600_000
/** The program as far as it goes when it is taken off from a moment on. */
export const shortened = (entry: ProgramOfClient, takenFrom?: Date): ProgramOfClient => {
  if (!takenFrom || takenFrom >= entry.endDate) return entry
  const weeksCounter = Math.ceil((takenFrom.getTime() - entry.startDate.getTime()) / WEEK)
  return { ...entry, takenFrom, endDay: dayIn(entry.timeZone, takenFrom), endDate: takenFrom, weeksCounter }
}

/** A session that has begun keeps who was there, and the pack that has paid for it. */
export const hasBegun = ({ type, date }: CalEvent) => type === 'liveSession' && date <= now()

/** Takes a program off a client's calendar, from a day on; what is done stays. Belongs into a transaction. */
export function takeProgram(
  clientId: string,
  entry: ProgramOfClient,
  first?: Here,
  stays = (_event: CalEvent) => false,
) {
  const from = first && atLocal(first.today, 0, entry.timeZone)
  const later = first && { $or: [fromDay(first), { type: { $in: ENDINGS } }] }
  for (const event of eventsOf(clientId, entry, { completed: false, ...later }))
    if (!hasBegun(event) && !stays(event)) takeOff(event)
  const isCut = from && entry.startDate < from
  changeEntry(clientId, entry, isCut ? shortened(entry, from) : { removed: true })
  recalculateComplianceClient(clientId)
}

/** Who has the program on the calendar on this day or later. */
export const isRunning =
  (programId: string, today: string) =>
  ({ idProgram, removed, timeZone, endDate }: ProgramOfClient) =>
    idProgram === programId && !removed && dayIn(timeZone, endDate) > today
