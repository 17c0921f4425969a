import type { CalEventType } from '@/both/contract/calEvents'
import type { DayTask, Program } from '@/both/contract/programs'
import { isSame } from '@/both/edits'
import { TO_PLAN } from '@/both/permissions'
import { tasksByDay } from '@/both/programWeeks'
import { hasTooManyTasks } from '@/both/sizes'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { isPermitted, permitted } from '../../connection/rights'
import { db } from '../../store/store'
import { manageable } from '../agenda'
import { keyOf } from './assignments'

const tasksOf = (program?: Pick<Program, 'program'>): readonly DayTask[] =>
  tasksByDay(program?.program?.weeks ?? []).flat()

/** What a program brings about, for whoever has to ask before it is given. */
export const plannedBy = (programId: string) =>
  tasksOf(db.Programs.findOne(programId)).map(({ type }) => type)

interface Planned {
  readonly type: CalEventType
}
/** A program brings about sessions, forms and archivings: it asks for the same as each of them. */
const neededFor = (planned: readonly Planned[]) =>
  [...new Set(planned.map(({ type }) => TO_PLAN[type]))].filter(permission => permission !== undefined)

const permit = (caller: Caller, planned: readonly Planned[]) => {
  for (const permission of neededFor(planned)) permitted(caller, permission)
}

export function permitGiving(caller: Caller, program: Program) {
  permit(caller, tasksOf(program))
  // Some were stored before there was a limit, and would keep everybody waiting.
  if (hasTooManyTasks(program.program?.weeks ?? []))
    refuse('tooLong', 'El programa es demasiado grande. Divídelo en varios que se sigan.')
}

/** What others have put into a program stays there, whoever edits it. */
export function permitContent(caller: Caller, program: Pick<Program, 'program'>, stored?: Program) {
  const [before, after] = [tasksOf(stored), tasksOf(program)]
  permit(caller, [...missingIn(before, after), ...missingIn(after, before)])
}
/** Of what takes a permission, whatever the others don't have in the same way. */
const missingIn = (others: readonly DayTask[], tasks: readonly DayTask[]) => {
  const known = new Map(others.map(task => [keyOf(task), task]))
  return tasks.filter(task => TO_PLAN[task.type] && !isSame(known.get(keyOf(task)), task))
}

/** When what somebody has planned falls due, that person need not be there, or have left the team. */
export function mayStillGive(professionalId: string, program: Program) {
  const member = db.Professionals.findOne(professionalId)
  const teamId = member?.subscriptionData?.teamProfessional
  const role = teamId ? 'collaborator' : 'professional'
  const planner = { role, teamId: teamId ?? professionalId } as const
  return !!member && neededFor(tasksOf(program)).every(permission => isPermitted(planner, permission))
}

/** With a program go its forms and archivings, and the places in its sessions: whoever leads them decides. */
export function permitTaking(caller: Caller, programId: string, clientIds: readonly string[], from?: Date) {
  const planned = db.CalEvents.find({
    programOrigin: programId,
    clientId: { $in: clientIds },
    ...{ type: { $in: Object.keys(TO_PLAN) }, completed: false, removed: { $ne: true } },
    ...(from && { $or: [{ date: { $gte: from } }, { type: 'archiveClient' }] }),
  })
  const held = planned.filter(({ type }) => type === 'liveSession')
  permit(
    caller,
    planned.filter(({ type }) => type !== 'liveSession'),
  )
  const sessions = new Set(held.map(({ payload }) => payload?._id))
  const inForce = db.LiveSessions.find({ _id: { $in: [...sessions] }, removed: { $ne: true } })
  for (const session of inForce) manageable(caller, 'liveSession', session)
}
