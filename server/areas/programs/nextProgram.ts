/**
 * A program can have a next program, which is added to the client's calendar automatically, from the end of the first
 * program on. If the first program becomes longer or shorter, the next program is moved.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { ProgramOfClient } from '@/both/contract/clients'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { looksAfter } from '../groups'
import { isAdapted } from '../tasks'
import { giveProgram, isStartedSession, removeClientProgram } from './assignments'

type Assignment = Pick<CalEvent, 'clientId' | 'idClientProgram'>

/**
 * Returns the trainer who gave the program, or undefined if that trainer no longer looks after the client. If a program
 * was removed and given again, its former events still name the former trainer.
 */
export const giverOf = (assignment: Assignment) => {
  const { professionalId } = db.CalEvents.findOne(assignment, { sort: { createdAt: -1 } }) ?? {}
  const client = db.Clients.findOne(assignment.clientId)!
  return professionalId && looksAfter(professionalId, client) ? professionalId : undefined
}

/**
 * Whether an event must stay as it is: it was completed, or adapted for the client, or it is a live session that has
 * begun.
 */
export const mustStay = (event: CalEvent) => event.completed || isAdapted(event) || isStartedSession(event)

/** Finds the next program that was added to the calendar automatically at the end of the given program. */
function findNext(clientId: string, { idClientProgram, timeZone, endDate }: ProgramOfClient) {
  const startEvents = { clientId, idClientProgram, type: 'nextProgramStart', completed: true } as const
  const nextIds = db.CalEvents.find(startEvents).map(({ nextProgramId }) => nextProgramId)
  const end = dayIn(timeZone, endDate)
  return db.Clients.findOne(clientId)?.programs?.find(
    ({ idProgram, removed, timeZone: zone, startDate }) =>
      !removed && nextIds.includes(idProgram) && dayIn(zone, startDate) === end,
  )
}

/**
 * Whether a program must keep its days, because it has a live session, or an event that was completed or adapted for
 * the client.
 */
const isFixed = (clientId: string, { idClientProgram }: ProgramOfClient) =>
  db.CalEvents.find({ clientId, idClientProgram, programTask: { $exists: true } }).some(
    event => mustStay(event) || event.type === 'liveSession',
  )

/** Whether the next program can't be moved. If the current program becomes longer, the two programs then overlap. */
export function isNextFixed(clientId: string, entry: ProgramOfClient) {
  const next = findNext(clientId, entry)
  return !!next && isFixed(clientId, next)
}

/**
 * Moves the next program to `start`, the new end of the current program. Does nothing if the next program must keep its
 * days. Call it inside a transaction.
 */
export function moveNext(clientId: string, entry: ProgramOfClient, start: string, changedBy: string) {
  const next = findNext(clientId, entry)
  const program = next && db.Programs.findOne(next.idProgram)
  if (!program || isFixed(clientId, next)) return
  const by = giverOf({ clientId, idClientProgram: next.idClientProgram }) ?? changedBy
  removeClientProgram(clientId, next)
  giveProgram({ program, clientId, by, start })
}
