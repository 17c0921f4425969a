import type { Program, ProgramContent } from '@/both/contract/programs'
import type { Caller } from '../../connection/caller'
import { applyEdit } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { forTeam, managedClient, professionalSide, teamOf, visibleClients } from '../../connection/rights'
import { db, transaction } from '../../store/store'
import {
  addToLibrary,
  approve,
  changeInLibrary,
  changeWaiting,
  copyInLibrary,
  inLibrary,
  removeFromLibrary,
} from '../library'
import { giveProgram, hasAlready, isRunning, refuseSecond, takeProgram } from './assignments'
import { firstDay } from './firstDay'
import { permitContent, permitGiving, permitTaking } from './permits'
import { finishRenewal, planRenewal } from './renewal'

export const methods = defineMethods({
  addProgramPrivate: add,
  addProgramToValidate: add,
  updateProgram: update,
  updateProgramReturnValidation: update,
  updateProgramToValidate(caller, program, _id, start) {
    const edited = checked(caller, program, db.ItemsToValidate.findOne(_id) as Program | undefined)
    changeWaiting(caller, 'Programs', _id, draft => write(draft, edited, start))
  },
  validateProgram: (caller, _id) => approve(caller, 'Programs', _id),
  removeProgram: (caller, _id) => removeFromLibrary(caller, 'Programs', _id),
  duplicateProgramWorkout: (caller, _id) => copyInLibrary(caller, 'Programs', _id),

  addProgramToClient(caller, { _id }, clientId, _userId, date, offset) {
    const [program, client] = [offeredProgram(caller, _id), managedClient(caller, clientId)]
    const [start, assignmentId] = [firstDay(date, offset), caller.newId()]
    permitGiving(caller, program)
    if (hasAlready(client, { programId: _id, start, assignmentId })) refuseSecond()
    giveProgram({ program, clientId, by: professionalSide(caller)._id, start, assignmentId })
  },
  removeProgramCalEventsToClient(caller, programId, assignmentId, clientId) {
    const { programs = [] } = managedClient(caller, clientId)
    const entry = programs.find(program => program.idClientProgram === assignmentId && !program.removed)
    if (entry?.idProgram !== programId)
      return refuse('notFound', 'Este programa ya no está en el calendario.')
    permitTaking(caller, programId, [clientId])
    takeProgram(clientId, entry)
  },
  async removeProgramToClient(caller, program, programId, _userId, today, _offset, start) {
    const { _id: by } = professionalSide(caller)
    const followers = followersOf(caller, programId, today)
    transaction(() => {
      const { waits } = update(caller, program, programId, start)
      if (!waits) planRenewal({ programId, by, followers })
    })
    await finishRenewal(programId)
    return () => undefined
  },
})

function add(caller: Caller, program: ProgramContent) {
  return addToLibrary(caller, 'Programs', checked(caller, program))
}

function update(caller: Caller, program: ProgramContent, _id: string, start?: ProgramContent) {
  const stored = (db.ItemsToValidate.findOne(_id) as Program | undefined) ?? db.Programs.findOne(_id)
  const edited = checked(caller, program, stored)
  return changeInLibrary(caller, 'Programs', _id, draft => write(draft, edited, start))
}

function checked(caller: Caller, program: ProgramContent, stored?: Program) {
  permitContent(caller, program, stored)
  const next = program.nextProgram?.nextProgramId
  if (next && !db.Programs.findOne({ _id: next, ...inLibrary(teamOf(caller), true) })) {
    refuse('nextProgramGone', 'El programa que tenía que seguir ya no está en la biblioteca. Elige otro.')
  }
  return program
}

function write(draft: Program, program: ProgramContent, start?: ProgramContent) {
  if (start) applyEdit(draft, start, program)
  else Object.assign(draft, { nextProgram: undefined }, program)
}

const followersOf = (caller: Caller, programId: string, today: Date) =>
  db.Clients.find(visibleClients(caller)).flatMap(({ _id: clientId, programs = [] }) =>
    programs
      .filter(isRunning(programId, today))
      .map(({ idClientProgram }) => ({ clientId, assignmentId: idClientProgram })),
  )

/** A program that the caller may give to clients. */
export const offeredProgram = (caller: Caller, _id: string) =>
  db.Programs.findOne({ _id, ...inLibrary(teamOf(caller), true) }) ??
  refuse('notFound', 'Este programa ya no está en la biblioteca.')

const WITHOUT_DAYS = { fields: { program: 0 } } as const

export const publications = definePublications({
  allPrograms: caller =>
    forTeam(caller, team => ({ Programs: db.Programs.find(inLibrary(team, true), WITHOUT_DAYS) })),
  programById: (caller, { programId: _id }) =>
    forTeam(caller, team => ({ Programs: db.Programs.find({ _id, ...inLibrary(team, true) }) })),
  getProgram({ client }, programId) {
    const isOwn = client?.programs?.some(({ idProgram, removed }) => idProgram === programId && !removed)
    return isOwn ? { Programs: db.Programs.find({ _id: programId }) } : {}
  },
})
