/** Methods and publications for the training programs of the library, and for giving them to single clients. */
import type { DayTask, Program, ProgramContent } from '@/both/contract/programs'
import { openPrograms } from '@/both/groupRules'
import { fullName } from '@/both/people'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { forTeam, managedClient, professionalSide, teamOf, visibleClients } from '../../rights/rights'
import { TEAM_EVENT_TYPES } from '../../rights/shownPlan'
import { now } from '../../time/clock'
import { db, transaction } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { groupsOf } from '../groups'
import { inLibrary, inLists, libraryKind, listOf } from '../library'
import { firstDay, NOT_ARCHIVED } from '../sharing'
import { isAdapted } from '../tasks'
import { giveProgram, hasProgram, isRunning, removeClientProgram } from './assignments'
import { permitContent, permitGiving, permitTaking } from './permits'
import { programUpdate } from './programUpdates'
import { isNextFixed } from './nextProgram'

/** Counts the weeks again, because a merged program can have more weeks than the versions of both users. */
const countWeeks = (program: Program) => {
  program.weeksCounter = program.program?.weeks.length ?? 0
}

const programs = libraryKind('Programs', {
  waitsAs: 'programs',
  check(program, caller, before) {
    permitContent(caller, program, before)
    countWeeks(program)
  },
  normalize: countWeeks,
})
/** Returns a program that the caller may give to clients, or throws. */
export const offeredProgram = programs.get

export const methods = defineMethods({
  addProgramPrivate: programs.add,
  addProgramToValidate: programs.add,
  updateProgram: update,
  updateProgramReturnValidation: update,
  updateProgramToValidate: (caller, program, _id, start) =>
    // If `start` is missing, the page runs an older version of the application, which does not send the next program
    // when a program is approved. The stored next program then stays.
    programs.updateWaiting(caller, start ? withNextProgram(program) : program, _id, start),
  validateProgram: programs.approve,
  removeProgram: programs.remove,
  duplicateProgramWorkout: programs.copy,

  addProgramToClient(caller, { _id }, clientId, _userId, date, offset) {
    const [program, client] = [offeredProgram(caller, _id), managedClient(caller, clientId)]
    const [start, assignmentId] = [firstDay(date, offset), caller.newId()]
    permitGiving(caller, program)
    if (hasProgram(client, { programId: _id, start, assignmentId })) refuse('programThere')
    giveProgram({ program, clientId, by: professionalSide(caller)._id, start, assignmentId })
  },
  removeProgramCalEventsToClient(caller, programId, assignmentId, clientId) {
    const entries = managedClient(caller, clientId).programs
    const entry = entries?.find(program => program.idClientProgram === assignmentId && !program.removed)
    if (entry?.idProgram !== programId) return refuse('notFound')
    permitTaking(caller, programId, [clientId])
    removeClientProgram(clientId, entry)
  },
  /**
   * Stores a changed program, and updates the calendars of the clients who follow it. Returns how many clients of
   * colleagues keep the old version.
   */
  async removeProgramToClient(caller, program, programId, _userId, date, offset, start) {
    const { _id: by } = professionalSide(caller)
    const day = firstDay(date, offset)
    const followers = findFollowers(caller, programId, day)
    // The key contains the caller, because work that a colleague has stored for other clients must not be replaced.
    const key = `${programId} ${by}`
    transaction(() => {
      const { waits } = update(caller, program, programId, start)
      if (!waits) programUpdate.enqueue(key, { programId, by, day }, followers)
    })
    await programUpdate.waitUntilDone(key)
    return () => countClientsWithOldVersion(caller, programId)
  },
  programAdaptedFor: (caller, programId) =>
    namesOf(findPresentFollowers(caller, programId).filter(hasAdapted)),
  programStaysFor: countClientsWithOldVersion,
  programOverlapsFor: (caller, programId, weeks) =>
    namesOf(findPresentFollowers(caller, programId).filter(overlapsNextWith(weeks))),
})

interface Follower {
  clientId: string
  assignmentId: string
}

const findPresentFollowers = (caller: Caller, programId: string) =>
  findFollowers(caller, programId, dayIn(zoneOf(caller.userId)))
const namesOf = (followers: readonly Follower[]) =>
  [...new Set(followers.map(({ clientId }) => clientId))].map(id => fullName(db.Clients.findOne(id)!))

/** Adds `nextProgram: undefined` if it is missing, so that a stored next program is removed. */
const withNextProgram = (program: ProgramContent) => ({ nextProgram: undefined, ...program })

function update(caller: Caller, program: ProgramContent, _id: string, start?: ProgramContent) {
  return programs.update(caller, withNextProgram(program), _id, start)
}

/**
 * Counts the clients of colleagues who follow the program. The caller may not change their calendars, so they keep the
 * old version.
 */
function countClientsWithOldVersion(caller: Caller, programId: string) {
  const ofColleagues = { 'subscriptionData.professionalId': teamOf(caller), $nor: [visibleClients(caller)] }
  const today = dayIn(zoneOf(caller.userId))
  return db.Clients.find({ ...ofColleagues, ...NOT_ARCHIVED }).filter(({ programs }) =>
    programs?.some(isRunning(programId, today)),
  ).length
}

/**
 * Returns the clients of the caller who follow the program. The calendars of archived clients stay unchanged, in case
 * the clients come back.
 */
const findFollowers = (caller: Caller, programId: string, today: string) =>
  db.Clients.find({ $and: [visibleClients(caller), NOT_ARCHIVED] }).flatMap(
    ({ _id: clientId, programs = [] }) =>
      programs
        .filter(isRunning(programId, today))
        .map(({ idClientProgram }) => ({ clientId, assignmentId: idClientProgram })),
  )

const hasAdapted = ({ clientId, assignmentId }: Follower) =>
  db.CalEvents.find({
    clientId,
    idClientProgram: assignmentId,
    completed: false,
    'programTask.date': { $gte: now() },
  }).some(isAdapted)

/** Whether the program would overlap with the client's next program if it had this number of weeks. */
const overlapsNextWith =
  (weeks: number) =>
  ({ clientId, assignmentId }: Follower) => {
    const { programs = [] } = db.Clients.findOne(clientId)!
    const entry = programs.find(({ idClientProgram }) => idClientProgram === assignmentId)!
    return weeks > entry.weeksCounter && !entry.takenFrom && isNextFixed(clientId, entry)
  }

const WITHOUT_DAYS = { fields: { program: 0 } } as const
const NAMES = selectFields(['name', 'removed', 'weeksCounter', 'nextProgram'])

/** Removes the links to the video call of a live session. Participants find these links on their own calendars. */
const withoutLink = (task: DayTask): DayTask =>
  task.type === 'liveSession'
    ? { ...task, session: { ...task.session, joinURL: undefined, video: undefined } }
    : task

/**
 * Returns a program as clients may read it: without description and video links, and without tasks that only the team
 * may see beforehand, such as messages.
 */
const withoutTeamTasks = (program: Program): Program => {
  const weeks = program.program?.weeks.map(week => ({
    ...week,
    weekDays: week.weekDays.map(day => ({
      ...day,
      dayTasks: day.dayTasks
        .filter(({ type }) => !(TEAM_EVENT_TYPES as string[]).includes(type))
        .map(withoutLink),
    })),
  }))
  return { ...program, description: '', program: weeks && { ...program.program, weeks } }
}

export const publications = definePublications({
  allPrograms: listOf('Programs', {
    find: caller => db.Programs.find(inLists(caller, true), WITHOUT_DAYS),
    all: caller => db.Programs.find(inLists(caller, true), NAMES),
  }),
  programById: (caller, { programId: _id }) =>
    forTeam(caller, team => ({ Programs: db.Programs.find({ _id, ...inLibrary(team, true) }) })),
  getProgram(caller, programIds) {
    const requested = { _id: { $in: programIds } }
    // Includes programs that were removed from the library, because groups keep them.
    const ofGroups = groupsOf(caller)
      .flatMap(openPrograms)
      .map(({ programId }) => programId)
    if (caller.role !== 'client')
      return forTeam(caller, team => ({
        Programs: db.Programs.find({
          $and: [requested, { $or: [inLibrary(team, true), { _id: { $in: ofGroups } }] }],
        }),
      }))
    const readable = db.Programs.find({ $and: [requested, { _id: { $in: ofGroups } }] })
    return { Programs: readable.map(withoutTeamTasks) }
  },
})
