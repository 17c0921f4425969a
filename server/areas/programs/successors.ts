import type { CalEvent } from '@/both/contract/calEvents'
import type { ProgramOfClient } from '@/both/contract/clients'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { looksAfter } from '../groups'
import { isAdapted } from '../tasks'
import { giveProgram, hasBegun, takeProgram } from './assignments'

type Assignment = Pick<CalEvent, 'clientId' | 'idClientProgram'>

/** Whoever changes a program takes no client over: who has given it goes on to lead its sessions. */
export const giverOf = (assignment: Assignment) => {
  const { professionalId } = db.CalEvents.findOne(assignment) ?? {}
  const client = db.Clients.findOne(assignment.clientId)!
  return professionalId && looksAfter(professionalId, client) ? professionalId : undefined
}

export const isOwn = (event: CalEvent) => event.completed || isAdapted(event) || hasBegun(event)

/** The program that was put after another one by itself, and begins where that one ends. */
function nextOf(clientId: string, { idClientProgram, timeZone, endDate }: ProgramOfClient) {
  const announced = { clientId, idClientProgram, type: 'nextProgramStart', completed: true } as const
  const nextIds = db.CalEvents.find(announced).map(({ nextProgramId }) => nextProgramId)
  const end = dayIn(timeZone, endDate)
  return db.Clients.findOne(clientId)?.programs?.find(
    ({ idProgram, removed, timeZone: zone, startDate }) =>
      !removed && nextIds.includes(idProgram) && dayIn(zone, startDate) === end,
  )
}

/** What is done, adapted or an appointment keeps a program on its days. */
const isFixed = (clientId: string, { idClientProgram }: ProgramOfClient) =>
  db.CalEvents.find({ clientId, idClientProgram, programTask: { $exists: true } }).some(
    event => isOwn(event) || event.type === 'liveSession',
  )

/** Whether the next program would stay on its days, however long the one before it becomes. */
export function isNextFixed(clientId: string, entry: ProgramOfClient) {
  const next = nextOf(clientId, entry)
  return !!next && isFixed(clientId, next)
}

/** What follows a program moves along with its end, if it can. Belongs into a transaction. */
export function moveNext(clientId: string, entry: ProgramOfClient, start: string, changedBy: string) {
  const next = nextOf(clientId, entry)
  const program = next && db.Programs.findOne(next.idProgram)
  if (!program || isFixed(clientId, next)) return
  const by = giverOf({ clientId, idClientProgram: next.idClientProgram }) ?? changedBy
  takeProgram(clientId, next)
  giveProgram({ program, clientId, by, start })
}
