import type { DayTask, Program } from '@/both/contract/programs'
import { isSame } from '@/both/edits'
import { TO_PLAN } from '@/both/permissions'
import { tasksByDay } from '@/both/programWeeks'
import { hasTooManyTasks } from '@/both/sizes'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { isPermitted } from '../../connection/rights'
import { db } from '../../store/store'
import { manageable } from '../agenda'
import { keyOf } from './assignments'

const tasksOf = (program?: Pick<Program, 'program'>): readonly DayTask[] =>
  tasksByDay(program?.program?.weeks ?? []).flat()

type Planner = Pick<Caller, 'role' | 'teamId'>
/** A program brings about sessions, forms and archivings: it asks for the same as each of them. */
export const mayPlan = (planner: Planner, tasks: readonly DayTask[]) =>
  [...new Set(tasks.map(({ type }) => TO_PLAN[type]))].every(
    permission => !permission || isPermitted(planner, permission),
  )

const permit = (caller: Caller, tasks: readonly DayTask[]) => {
  if (mayPlan(caller, tasks)) return
  refuse('notAllowed', 'El programa incluye sesiones, formularios o un archivado que no puedes planificar.')
}

export function permitGiving(caller: Caller, program: Program) {
  permit(caller, tasksOf(program))
  // Some were stored before there was a limit, and would keep everybody waiting.
  if (hasTooManyTasks(program.program?.weeks ?? []))
    refuse('tooLong', 'El programa es demasiado grande. Divídelo en varios que se sigan.')
}

/** What others have put into a program stays there, whoever edits it. */
export function permitContent(caller: Caller, program: Pick<Program, 'program'>, stored?: Program) {
  const known = new Map(tasksOf(stored).map(task => [keyOf(task), task]))
  permit(
    caller,
    tasksOf(program).filter(task => TO_PLAN[task.type] && !isSame(known.get(keyOf(task)), task)),
  )
}

/** When what somebody has planned falls due, that person need not be there, or have left the team. */
export function mayStillGive(professionalId: string, program: Program) {
  const member = db.Professionals.findOne(professionalId)
  const teamId = member?.subscriptionData?.teamProfessional
  const role = teamId ? 'collaborator' : 'professional'
  return !!member && mayPlan({ role, teamId: teamId ?? professionalId }, tasksOf(program))
}

/** With a program go the places in its sessions: whoever leads them decides. */
export function permitTaking(caller: Caller, programId: string, clientIds: readonly string[], from?: Date) {
  const held = db.CalEvents.find({
    programOrigin: programId,
    clientId: { $in: clientIds },
    ...{ type: 'liveSession', completed: false, removed: { $ne: true } },
    ...(from && { date: { $gte: from } }),
  })
  const sessions = new Set(held.map(({ payload }) => payload?._id))
  const inForce = db.LiveSessions.find({ _id: { $in: [...sessions] }, removed: { $ne: true } })
  for (const session of inForce) manageable(caller, 'liveSession', session)
}
