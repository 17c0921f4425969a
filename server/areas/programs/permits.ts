/**
 * Checks who may give, edit and remove programs. Giving a program requires the permissions for all its tasks, such as
 * sending forms and archiving clients.
 */
import type { DayTask, Program } from '@/both/contract/programs'
import { isSame } from '@/both/edits'
import { findNeededPermissions, PERMISSIONS_TO_PLAN } from '@/both/permissions'
import { tasksByDay } from '@/both/programWeeks'
import { hasTooManyTasks } from '@/both/sizes'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { isPermitted, isPlannedBy, permittedAll } from '../../rights/rights'
import { db } from '../../store/store'
import { manageable } from '../agenda'
import { taskKey } from './assignments'

type Content = Pick<Program, 'program' | 'nextProgram'>
const tasksOf = (program?: Content): readonly DayTask[] => tasksByDay(program?.program?.weeks ?? []).flat()

/** Returns the tasks of a program and the id of its next program, for `findNeededPermissions`. */
export function programOf(programId: string) {
  const program = db.Programs.findOne(programId)
  return program && { plans: tasksOf(program), next: program.nextProgram?.nextProgramId }
}

/**
 * Throws unless the caller has the permissions for all tasks of these programs, and of the programs that follow them.
 */
export const permitPrograms = (caller: Caller, programs: readonly string[]) =>
  permittedAll(caller, findNeededPermissions({ programs }, { programOf }))

export function permitGiving(caller: Caller, { _id, program }: Program) {
  permitPrograms(caller, [_id])
  // Old data may contain programs that are larger than the present limit. Giving them would block the server for too
  // long.
  if (hasTooManyTasks(program?.weeks ?? [])) refuse('tooLong')
}

/**
 * Throws if the caller has no permission for a task that is added, changed or removed, or for a new next program.
 * Unchanged tasks that a colleague has added are allowed.
 */
export function permitContent(caller: Caller, program: Content, stored?: Content) {
  const [before, after] = [tasksOf(stored), tasksOf(program)]
  const next = program.nextProgram?.nextProgramId
  const isNew = next && next !== stored?.nextProgram?.nextProgramId
  const plans = [...findUnmatched(before, after), ...findUnmatched(after, before)]
  permittedAll(caller, findNeededPermissions({ plans, programs: isNew ? [next] : [] }, { programOf }))
}
/** Returns a task without its title and `updatedAt`, which can be changed without a permission. */
const effectOf = (task: DayTask) => ({ ...task, title: undefined, updatedAt: undefined })
/**
 * Returns the tasks that need a permission and have no equal task in `others`. Each task in `others` can match only one
 * task.
 */
const findUnmatched = (others: readonly DayTask[], tasks: readonly DayTask[]) => {
  const needsPermission = ({ type }: DayTask) => !!PERMISSIONS_TO_PLAN[type]
  const unmatched = others.filter(needsPermission)
  return tasks.filter(needsPermission).filter(task => {
    const isKnown = (other: DayTask) =>
      taskKey(other) === taskKey(task) && isSame(effectOf(other), effectOf(task))
    const at = unmatched.findIndex(isKnown)
    if (at >= 0) unmatched.splice(at, 1)
    return at < 0
  })
}

/**
 * Whether a trainer who has planned a program still has the permissions for it. Use it when the program is due, because
 * there is no caller then.
 */
export function mayStillGive(professionalId: string, program: Program) {
  const member = db.Professionals.findOne(professionalId)
  const teamId = member?.subscriptionData?.teamProfessional
  const role = teamId ? 'collaborator' : 'professional'
  const planner = { role, teamId: teamId ?? professionalId } as const
  // The permissions for the next program are checked when that program is due.
  const needed = findNeededPermissions({ plans: tasksOf(program) })
  return !!member && needed.every(permission => isPermitted(planner, permission))
}

/**
 * Throws unless the caller may remove what the program has planned for these clients. Forms and archivings that a
 * colleague has planned need a permission. Live sessions can only be removed by users who may manage them.
 */
export function permitTaking(caller: Caller, programId: string, clientIds: readonly string[], from?: Date) {
  const planned = db.CalEvents.find({
    programOrigin: programId,
    clientId: { $in: clientIds },
    type: { $in: Object.keys(PERMISSIONS_TO_PLAN) },
    completed: false,
    removed: { $ne: true },
    ...(from && { $or: [{ date: { $gte: from } }, { type: 'archiveClient' }] }),
  })
  const sessionEvents = planned.filter(({ type }) => type === 'liveSession')
  const plans = planned.filter(event => event.type !== 'liveSession' && !isPlannedBy(caller, event))
  permittedAll(caller, findNeededPermissions({ plans }))
  const sessionIds = new Set(sessionEvents.map(({ payload }) => payload?._id))
  const sessions = db.LiveSessions.find({ _id: { $in: [...sessionIds] }, removed: { $ne: true } })
  for (const session of sessions) manageable(caller, 'liveSession', session)
}
