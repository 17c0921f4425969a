import type { DayTask, Program } from '@/both/contract/programs'
import { isSame } from '@/both/edits'
import { neededFor, TO_PLAN } from '@/both/permissions'
import { tasksByDay } from '@/both/programWeeks'
import { hasTooManyTasks } from '@/both/sizes'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { isPermitted, isPlannedBy, permittedAll } from '../../connection/rights'
import { db } from '../../store/store'
import { manageable } from '../agenda'
import { keyOf } from './assignments'

type Content = Pick<Program, 'program' | 'nextProgram'>
const tasksOf = (program?: Content): readonly DayTask[] => tasksByDay(program?.program?.weeks ?? []).flat()

/** What a program brings about, for whoever has to ask before it is given. */
export function programOf(programId: string) {
  const program = db.Programs.findOne(programId)
  return program && { plans: tasksOf(program), next: program.nextProgram?.nextProgramId }
}

/** To give programs takes the same as to plan each thing that comes of them. */
export const permitPrograms = (caller: Caller, programs: readonly string[]) =>
  permittedAll(caller, neededFor({ programs }, { programOf }))

export function permitGiving(caller: Caller, { _id, program }: Program) {
  permitPrograms(caller, [_id])
  // Some were stored before there was a limit, and would keep everybody waiting.
  if (hasTooManyTasks(program?.weeks ?? []))
    refuse('tooLong', 'El programa es demasiado grande. Divídelo en varios que se sigan.')
}

/** What others have put into a program, or after it, stays there, whoever edits it. */
export function permitContent(caller: Caller, program: Content, stored?: Content) {
  const [before, after] = [tasksOf(stored), tasksOf(program)]
  const next = program.nextProgram?.nextProgramId
  const isNew = next && next !== stored?.nextProgram?.nextProgramId
  const plans = [...missingIn(before, after), ...missingIn(after, before)]
  permittedAll(caller, neededFor({ plans, programs: isNew ? [next] : [] }, { programOf }))
}
/** What comes of a task, on whichever day it stands. */
const effectOf = (task: DayTask) => ({ ...task, title: undefined, updatedAt: undefined })
/** Of what takes a permission, whatever the others don't have in the same way, or not as often. */
const missingIn = (others: readonly DayTask[], tasks: readonly DayTask[]) => {
  const asks = ({ type }: DayTask) => !!TO_PLAN[type]
  const left = others.filter(asks)
  return tasks.filter(asks).filter(task => {
    const isKnown = (other: DayTask) =>
      keyOf(other) === keyOf(task) && isSame(effectOf(other), effectOf(task))
    const at = left.findIndex(isKnown)
    if (at >= 0) left.splice(at, 1)
    return at < 0
  })
}

/** When what somebody has planned falls due, that person need not be there, or have left the team. */
export function mayStillGive(professionalId: string, program: Program) {
  const member = db.Professionals.findOne(professionalId)
  const teamId = member?.subscriptionData?.teamProfessional
  const role = teamId ? 'collaborator' : 'professional'
  const planner = { role, teamId: teamId ?? professionalId } as const
  // What follows then is asked about in its turn.
  const needed = neededFor({ plans: tasksOf(program) })
  return !!member && needed.every(permission => isPermitted(planner, permission))
}

/** With a program go its forms and archivings, unless the caller has planned them, and the places in its sessions: whoever leads them decides. */
export function permitTaking(caller: Caller, programId: string, clientIds: readonly string[], from?: Date) {
  const planned = db.CalEvents.find({
    programOrigin: programId,
    clientId: { $in: clientIds },
    ...{ type: { $in: Object.keys(TO_PLAN) }, completed: false, removed: { $ne: true } },
    ...(from && { $or: [{ date: { $gte: from } }, { type: 'archiveClient' }] }),
  })
  const held = planned.filter(({ type }) => type === 'liveSession')
  const plans = planned.filter(event => event.type !== 'liveSession' && !isPlannedBy(caller, event))
  permittedAll(caller, neededFor({ plans }))
  const sessions = new Set(held.map(({ payload }) => payload?._id))
  const inForce = db.LiveSessions.find({ _id: { $in: [...sessions] }, removed: { $ne: true } })
  for (const session of inForce) manageable(caller, 'liveSession', session)
}
