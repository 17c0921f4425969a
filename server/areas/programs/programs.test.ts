import { afterAll, beforeAll, expect, it } from 'vitest'
import { encode } from '@/both/codec'
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client, ProgramOfClient } from '@/both/contract/clients'
import type { DayTask, ProgramContent } from '@/both/contract/programs'
import { copy } from '@/both/frozen'
import { fullName } from '@/both/people'
import { addWeek, changeDay, deleteWeek, tasksByDay } from '@/both/programWeeks'
import { setNow } from '../../time/clock'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { runDueWork } from '../../work/dueWork'
import { recordActivity } from '../accounts/activity'
import { archiveAfter } from '../clients'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { addGuest, addPlan, at, buy, dataOf } from '../../testingPlans'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => {
  server = await startTeamServer()
  setNow(new Date('2030-03-25T10:00Z'))
})
afterAll(() => server.stop())

const START = new Date('2030-03-25T11:00Z')
/** The time zone offset that the page sends from Spain in winter. In minutes. */
const OFFSET = -60
const give = (programId: string, client = clientId(5), start = START) =>
  server.owner.call('addProgramToClient', { _id: programId }, client, 'me', start, OFFSET)
const assignmentsOf = (client = clientId(5)) => db.Clients.findOne(client)!.programs ?? []
const eventsOf = (client: string, more = {}) =>
  db.CalEvents.find(
    { clientId: client, idClientProgram: { $exists: true }, removed: { $ne: true }, ...more },
    { sort: { date: 1 } },
  )
const days = (events: readonly CalEvent[]) => events.map(({ date }) => date.toISOString().slice(0, 13))
const contentOf = (programId: string) => {
  const { name, description, weeksCounter, program, nextProgram } = db.Programs.findOne(programId)!
  return copy({ name, description, weeksCounter, program: program!, nextProgram }) as ProgramContent
}

it('plans every task on its day and hour across a change to summer time, and then the next program', async () => {
  const client = clientId(5)
  await give('sampleProgramStrength')
  const [first] = assignmentsOf()
  expect(first).toMatchObject({ name: 'Fuerza desde cero', weeksCounter: 4, removed: false })
  expect([first!.startDate, first!.endDate]).toEqual([
    new Date('2030-03-25T11:00Z'),
    new Date('2030-04-22T10:00Z'),
  ])
  // The welcome message is still sent, although its hour has passed.
  runDueWork()
  expect(eventsOf(client, { type: 'programMsg' })).toMatchObject([{ completed: true }])
  expect(days(eventsOf(client, { type: 'workout' })).slice(0, 5)).toEqual([
    '2030-03-25T11',
    '2030-03-27T11',
    '2030-03-29T11',
    '2030-03-29T11',
    '2030-04-01T10',
  ])
  const [session] = eventsOf(client, { type: 'liveSession' })
  expect(session!.date).toEqual(new Date('2030-03-26T17:30Z'))
  expect(db.LiveSessions.findOne(session!.payload!._id!)).toMatchObject({
    owner: PROFESSIONAL,
    participants: [client],
  })
  // The client gets a mail about a session that a program adds, as about any other new session.
  setNow(new Date('2030-03-25T10:01Z'))
  runDueWork()
  const to = db.Clients.findOne(client)!.personalData.email
  expect(db.Outbox.find({ to, subject: 'Tienes una sesión nueva' })).toHaveLength(1)

  // The trainer gives the next program by hand, before it is due.
  const next = new Date('2030-04-22T10:00Z')
  await server.owner.call('addProgramToClient', { _id: 'sampleProgramRunning' }, client, 'me', next, -120)
  setNow(new Date('2030-04-21T12:00Z'))
  runDueWork()
  expect(assignmentsOf().map(({ name }) => name)).toEqual(['Fuerza desde cero', 'De 0 a 10 km'])
  expect(assignmentsOf()[1]!.startDate).toEqual(first!.endDate)
  setNow(new Date('2030-03-25T10:00Z'))
})

const setTrainers = (client: string, ids: string[]) =>
  transaction(() => db.Clients.change(client, draft => (draft.subscriptionData.collaboratorId = ids)))
it.each<[string, (client: string) => unknown]>([
  ['its trainer no longer looks after the client', client => setTrainers(client, [])],
  [
    'the owner has given the program again',
    async client => {
      const [{ idProgram, idClientProgram }] = assignmentsOf(client) as [ProgramOfClient]
      await server.owner.call('removeProgramCalEventsToClient', idProgram, idClientProgram, client, true)
      await give(idProgram, client)
    },
  ],
])('adds the next program for the owner if %s', async (_, change) => {
  const client = addGuest()
  setTrainers(client, [COLLABORATORS[0]!])
  const program = { _id: 'sampleProgramStrength' }
  await server.collaborator.call('addProgramToClient', program, client, 'me', START, OFFSET)
  await change(client)
  at('2030-04-21T12:00Z')
  const next = eventsOf(client, { programOrigin: 'sampleProgramRunning' })
  expect(new Set(next.map(({ professionalId }) => professionalId))).toEqual(new Set([PROFESSIONAL]))
  setNow(new Date('2030-03-25T10:00Z'))
})

it('removes one assignment with its session and its next program, and keeps completed events', async () => {
  const client = clientId(6)
  await give('sampleProgramStrength', client)
  await give('sampleProgramStrength', client, new Date('2030-06-03T10:00Z'))
  const [first, second] = assignmentsOf(client)
  const [done] = eventsOf(client, { type: 'workout' })
  const [{ payload }] = eventsOf(client, { type: 'liveSession' }) as [CalEvent]
  transaction(() => db.CalEvents.change(done!._id, draft => (draft.completed = true)))
  const remove = (id: string) =>
    server.owner.call('removeProgramCalEventsToClient', 'sampleProgramStrength', id, client, true)
  await remove(first!.idClientProgram)
  // Ignores the welcome message, which may already have been sent.
  const ofFirst = { idClientProgram: first!.idClientProgram, type: { $ne: 'programMsg' } }
  const left = eventsOf(client, ofFirst)
  expect(left.map(({ _id }) => _id)).toEqual([done!._id])
  expect(eventsOf(client, { idClientProgram: second!.idClientProgram }).length).toBeGreaterThan(10)
  expect(db.LiveSessions.findOne(payload!._id!)!.removed).toBe(true)
  expect(await codeOf(remove(first!.idClientProgram))).toBe('notFound')

  // Removes the rest of the program from a later day on. Then the next program is not added, either.
  const removal = {
    libraryEventId: 'sampleProgramStrength',
    type: 'program',
    date: new Date('2030-06-29T22:00Z'),
  }
  await server.owner.call('removeClientCalEvents', {
    ...removal,
    clientsId: [client],
    selectedTags: [],
  } as never)
  expect(eventsOf(client, { type: 'nextProgramStart' })).toEqual([])
  expect(assignmentsOf(client)[1]).toMatchObject({ removed: false, endDate: removal.date })
})

it('creates no event twice when a program is given again from the same day', async () => {
  const client = clientId(16)
  await give('sampleProgramStrength', client)
  const tasks = () => eventsOf(client).map(({ programTask }) => programTask!.id)
  const before = tasks()
  setNow(new Date('2030-03-28T10:00Z'))
  const [done, deleted] = eventsOf(client, { type: 'workout' })
  const [held] = eventsOf(client, { type: 'liveSession' })
  transaction(() => db.CalEvents.change(done!._id, draft => (draft.completed = true)))
  await server.owner.call('removeEventToClient', { _id: deleted!._id })
  const remove = (id: string) =>
    server.owner.call('removeProgramCalEventsToClient', 'sampleProgramStrength', id, client, true)
  await remove(assignmentsOf(client)[0]!.idClientProgram)
  const left = () => eventsOf(client, { type: { $in: ['workout', 'liveSession'] } }).map(({ _id }) => _id)
  expect(left()).toEqual([done!._id, held!._id])

  await give('sampleProgramStrength', client)
  expect(left()).toEqual(expect.arrayContaining([done!._id, held!._id]))
  expect(tasks()).toEqual(before.filter(id => id !== deleted!.programTask!.id))
  expect(assignmentsOf(client)).toMatchObject([{ removed: false }])
  await give('sampleProgramStrength', client, new Date('2030-06-03T10:00Z'))
  expect(tasks().length).toBeGreaterThan(2 * before.length - 5)
  setNow(new Date('2030-03-25T10:00Z'))
})

it('updates the calendars to a new version from today on, and keeps unchanged events', async () => {
  const client = clientId(7)
  const programId = await server.owner.call('duplicateProgramWorkout', 'sampleProgramStrength')
  await give(programId, client, new Date('2030-03-18T11:00Z'))
  const before = eventsOf(client, { type: 'workout' })
  const [past, , , , today, moved, deleted] = before
  const otherDay = new Date('2030-03-30T11:00Z')
  transaction(() => {
    db.CalEvents.change(today!._id, draft => (draft.completed = true))
    db.CalEvents.change(moved!._id, draft => (draft.date = otherDay))
    db.CalEvents.change(deleted!._id, draft => (draft.removed = true))
  })

  const program = contentOf(programId)
  const extra: DayTask = { id: 'extra', type: 'cardio', title: 'Correr', activity: 'Running' }
  program.program.weeks = changeDay(deleteWeek(program.program.weeks, 3), 8, tasks => [...tasks, extra])
  delete program.nextProgram
  const start = contentOf(programId)
  await server.owner.call(
    'removeProgramToClient',
    program,
    programId,
    'me',
    new Date('2030-03-24T23:00Z'),
    OFFSET,
    start,
  )
  expect(db.Programs.findOne(programId)!.nextProgram).toBeUndefined()
  const after = eventsOf(client, { type: 'workout' }).map(({ _id }) => _id)
  const kept = before.slice(0, -4).filter(event => event !== deleted)
  expect(after.sort()).toEqual(kept.map(({ _id }) => _id).sort())
  expect(after).toContain(past!._id)
  expect(db.CalEvents.findOne(moved!._id)).toMatchObject({ date: otherDay, removed: false })
  expect(days(eventsOf(client, { type: 'cardio' }))).toEqual(['2030-03-26T11'])
  expect(eventsOf(client, { type: 'nextProgramStart' })).toEqual([])
  expect(assignmentsOf(client)[0]!.weeksCounter).toBe(3)
})

it('keeps adapted events when the program changes, and names the clients who have some', async () => {
  const client = clientId(13)
  const programId = await server.owner.call('duplicateProgramWorkout', 'sampleProgramStrength')
  await give(programId, client)
  const [first, heavier, moved, deleted] = eventsOf(client, { type: 'workout' })
  const adapt = (event: CalEvent, changes: object) =>
    server.owner.call('updateEventToClient', { ...copy(event), ...changes }, event._id, event)
  const workout = { ...copy(heavier!.workout!), description: 'Con 5 kg más' }
  await adapt(first!, {})
  expect(await server.owner.call('programAdaptedFor', programId)).toEqual([])
  await adapt(heavier!, { workout })
  await adapt(moved!, { date: new Date('2030-03-30T11:00Z') })
  await server.owner.call('removeEventToClient', { _id: deleted!._id })

  const [program, start] = [contentOf(programId), contentOf(programId)]
  for (const { dayTasks } of program.program.weeks.flatMap(({ weekDays }) => weekDays))
    for (const task of dayTasks) Object.assign(task, { title: 'Nuevo', updatedAt: new Date() })
  const today = new Date('2030-03-24T23:00Z')
  await server.owner.call('removeProgramToClient', program, programId, 'me', today, OFFSET, start)
  const after = eventsOf(client, { type: 'workout', date: { $lt: new Date('2030-04-01') } })
  expect(after.map(({ title, date }) => [title === 'Nuevo', days([{ date } as CalEvent])[0]])).toEqual([
    [true, '2030-03-25T11'],
    [false, '2030-03-27T11'],
    [false, '2030-03-30T11'],
  ])
  expect(after[1]!.workout!.description).toBe('Con 5 kg más')
  expect(await server.owner.call('programAdaptedFor', programId)).toHaveLength(1)
})

/** Stores a changed program, and updates the calendars of the clients who follow it. */
const renew = (programId: string, edit: (program: ProgramContent) => void, day: string) => {
  const [program, start] = [contentOf(programId), contentOf(programId)]
  edit(program)
  const today = new Date(`${day}T00:00Z`)
  return server.owner.call('removeProgramToClient', program, programId, 'me', today, 0, start)
}

it('tells collaborators how many clients of colleagues keep the old version', async () => {
  const { owner, collaborator } = server
  const programId = await collaborator.call('duplicateProgramWorkout', 'sampleProgramStrength')
  const [own, ofColleague] = [clientId(23), clientId(24)]
  const assignTo = (id: string, member: string) =>
    db.Clients.change(id, ({ subscriptionData }) => void (subscriptionData.collaboratorId = [member]))
  transaction(() => [own, ofColleague].forEach((id, at) => assignTo(id, COLLABORATORS[at]!)))
  for (const client of [own, ofColleague]) await give(programId, client)
  const countOldVersions = async () =>
    Promise.all([collaborator, owner].map(who => who.call('programStaysFor', programId)))
  expect(await countOldVersions()).toEqual([1, 0])
  const [program, day] = [contentOf(programId), new Date('2030-03-25T00:00Z')]
  expect(await collaborator.call('removeProgramToClient', program, programId, 'me', day, 0, program)).toBe(1)
})

it('does not restore a workout that was removed for one client when the program changes', async () => {
  const client = clientId(17)
  const programId = await server.owner.call('duplicateProgramWorkout', 'sampleProgramStrength')
  await give(programId, client)
  const [{ workout }] = eventsOf(client, { type: 'workout' }) as [CalEvent]
  const taken = { libraryEventId: workout!._id!, type: 'workout' as const, date: START, selectedTags: [] }
  await server.owner.call('removeClientCalEvents', { ...taken, clientsId: [client] })
  const left = () => eventsOf(client, { type: 'workout' }).map(({ _id }) => _id)
  const before = left()
  await renew(programId, program => (program.description = 'Otra'), '2030-03-25')
  expect([before.length > 0, left()]).toEqual([true, before])
})

it('keeps the trainer and the time of sessions when a colleague in another time zone changes the program', async () => {
  const [giver] = COLLABORATORS as [string]
  const own = { 'subscriptionData.collaboratorId': giver, 'subscriptionData.archived': { $ne: true } }
  const client = db.Clients.findOne(own)!._id
  const programId = await server.owner.call('duplicateProgramWorkout', 'sampleProgramStrength')
  await server.collaborator.call('addProgramToClient', { _id: programId }, client, 'me', START, OFFSET)
  const session = () => {
    const [event, ...others] = eventsOf(client, { type: 'liveSession', programOrigin: programId })
    expect(others).toEqual([])
    return db.LiveSessions.findOne(event!.payload!._id!)!
  }
  const before = session()
  const user = { userAgent: '', version: '', offset: 0, date: new Date() }
  const { userId } = db.Professionals.findOne(giver)!
  const travel = (timeZone: string) =>
    transaction(() => recordActivity({ ...user, userId: userId!, timeZone }))
  travel('America/New_York')
  await renew(programId, program => (program.description = 'Otra'), '2030-03-25')
  expect(session()).toEqual(before)
  travel('Europe/Madrid')
  const addDetails = ({ program }: ProgramContent) => {
    for (const { dayTasks } of program.weeks.flatMap(({ weekDays }) => weekDays))
      for (const task of dayTasks)
        if (task.type === 'liveSession')
          Object.assign(task, {
            updatedAt: new Date(),
            session: { ...task.session, details: 'Con esterilla' },
          })
  }
  await renew(programId, addDetails, '2030-03-25')
  expect(session()).toMatchObject({ owner: giver, date: before.date, details: 'Con esterilla' })
})

it('adds a next program that was chosen in the last days of the current one', async () => {
  const client = clientId(15)
  const { nextProgram: _next, ...content } = contentOf('sampleProgramStrength')
  const announcement = { id: 'next', type: 'nextProgramStart', title: 'Siguiente' } as const
  content.program.weeks = content.program.weeks.map(week => ({
    ...week,
    weekDays: week.weekDays.map(day => ({
      ...day,
      dayTasks: day.dayTasks.filter(({ type }) => type !== announcement.type),
    })),
  }))
  const { _id: programId } = await server.owner.call('addProgramPrivate', content)
  await give(programId, client)
  setNow(new Date('2030-04-18T10:00Z'))
  const choose = (program: ProgramContent) => {
    const nextProgramId = 'sampleProgramRunning'
    program.nextProgram = { nextProgramId, startDate: 'daysBeforeProg', daysBefore: 7 }
    program.program.weeks = changeDay(program.program.weeks, 21, tasks => [...tasks, announcement])
  }
  await renew(programId, choose, '2030-04-18')
  runDueWork()
  const names = () => assignmentsOf(client).map(({ name, startDay }) => [name, startDay])
  const both = [
    ['Fuerza desde cero', '2030-03-25'],
    ['De 0 a 10 km', '2030-04-22'],
  ]
  expect(names()).toEqual(both)
  await renew(programId, program => (program.description = 'Otra'), '2030-04-18')
  runDueWork()
  expect(names()).toEqual(both)
  expect(
    eventsOf(client, {
      type: 'nextProgramStart',
      idClientProgram: assignmentsOf(client)[0]!.idClientProgram,
    }),
  ).toHaveLength(1)
  setNow(new Date('2030-03-25T10:00Z'))
})

it('moves the next program when the length of the current one changes, unless its events were adapted', async () => {
  const [free, busy, byHand] = [clientId(18), clientId(19), clientId(20)]
  const programId = await server.owner.call('duplicateProgramWorkout', 'sampleProgramStrength')
  for (const client of [free, busy, byHand]) await give(programId, client)
  const later = new Date('2030-04-15T10:00Z')
  await server.owner.call('addProgramToClient', { _id: 'sampleProgramYear' }, byHand, 'me', later, -120)
  setNow(new Date('2030-04-21T12:00Z'))
  runDueWork()
  const next = assignmentsOf(busy)[1]!.idClientProgram
  const [first] = eventsOf(busy, { idClientProgram: next, type: 'cardio' })
  const moved = { ...first!, date: new Date(first!.date.getTime() + 24 * 3_600_000) }
  await server.owner.call('updateEventToClient', moved, first!._id, first!)

  expect(await server.owner.call('programOverlapsFor', programId, 4)).toEqual([])
  expect(await server.owner.call('programOverlapsFor', programId, 5)).toEqual([
    fullName(db.Clients.findOne(busy)!),
  ])
  const starts = () =>
    [free, busy, byHand].map(client =>
      assignmentsOf(client)
        .filter(({ removed }) => !removed)
        .map(({ startDay }) => startDay),
    )
  const before = starts()
  const ofNext = { programOrigin: 'sampleProgramRunning' }
  const count = eventsOf(free, ofNext).length
  await renew(programId, ({ program }) => (program.weeks = addWeek(program.weeks)), '2030-04-21')
  expect(starts()).toEqual([
    ['2030-03-25', '2030-04-29'],
    ['2030-03-25', '2030-04-22'],
    ['2030-03-25', '2030-04-15', '2030-04-29'],
  ])
  expect(eventsOf(free, ofNext)).toHaveLength(count)
  await renew(programId, ({ program }) => (program.weeks = deleteWeek(program.weeks, 4)), '2030-04-21')
  expect(starts()).toEqual(before)

  const announceLater = ({ program }: ProgramContent) => {
    const [announcement] = tasksByDay(program.weeks)[27]!
    const longer = changeDay(addWeek(program.weeks), 27, () => [])
    program.weeks = changeDay(longer, 34, () => [{ ...announcement!, id: 'next' }])
  }
  await renew(programId, announceLater, '2030-04-21')
  setNow(new Date('2030-04-28T12:00Z'))
  runDueWork()
  expect(starts()[1], 'the next program that was not moved is not added again').toEqual([
    '2030-03-25',
    '2030-04-22',
  ])
  setNow(new Date('2030-03-25T10:00Z'))
})

it('sends messages of the same hour in the order of the program', async () => {
  const client = clientId(15)
  const texts = ['1', '2', '3', '4', '5', '6']
  const messages = texts.map((msgText): DayTask => ({
    id: `message${msgText}`,
    type: 'programMsg',
    title: 'Mensaje',
    msgText,
    time: '9',
  }))
  const content = contentOf('sampleProgramShared')
  content.program.weeks = changeDay(content.program.weeks, 2, () => messages)
  const { _id } = await server.owner.call('addProgramPrivate', content)
  await give(_id, client)
  setNow(new Date('2030-03-27T12:00Z'))
  runDueWork()
  const sent = db.Messages.find({ 'to._id': client, content: { $in: texts } }, { sort: { createdAt: 1 } })
  expect(sent.map(({ content }) => content)).toEqual(texts)
  setNow(new Date('2030-03-25T10:00Z'))
})

it('lets a program keep a next program that was deleted, but refuses to choose a deleted one', async () => {
  const [next, programId] = await Promise.all(
    ['sampleProgramYear', 'sampleProgramStrength'].map(id =>
      server.owner.call('duplicateProgramWorkout', id),
    ),
  )
  const [start, program] = [contentOf(programId!), contentOf(programId!)]
  program.nextProgram!.nextProgramId = next!
  await server.owner.call('updateProgram', program, programId!, start)
  await server.owner.call('removeProgram', next!)
  const renamed = { ...program, name: 'Otro nombre' }
  await server.owner.call('updateProgram', renamed, programId!, program)
  expect(db.Programs.findOne(programId)).toMatchObject({
    name: 'Otro nombre',
    nextProgram: program.nextProgram,
  })
  // The error says that the next program is gone. With "notFound", the page would offer to save this program as a new
  // one.
  expect(await codeOf(server.owner.call('addProgramPrivate', program))).toBe('programGone')
})

it('counts the weeks that two trainers have added at the same time', async () => {
  const start = contentOf('sampleProgramStrength')
  const longer = (id: string) => {
    const run = { id, type: 'cardio', title: 'Correr', cardioText: '', activity: 'run' } as const
    const weeks = addWeek(start.program.weeks, [[run]])
    return { ...start, program: { weeks }, weeksCounter: weeks.length }
  }
  const { _id } = await server.owner.call('addProgramPrivate', start)
  await server.owner.call('updateProgram', longer('theirs'), _id, start)
  await server.owner.call('updateProgram', longer('mine'), _id, start)
  expect(db.Programs.findOne(_id)).toMatchObject({ weeksCounter: 6, program: { weeks: { length: 6 } } })
})

it('adds nothing after the day from which a program was removed, even if the program changes', async () => {
  const client = clientId(10)
  const programId = await server.owner.call('duplicateProgramWorkout', 'sampleProgramStrength')
  await give(programId, client)
  const cut = new Date('2030-04-07T22:00Z')
  const removal = { libraryEventId: programId, type: 'program' as const, date: cut, selectedTags: [] }
  await server.owner.call('removeClientCalEvents', { ...removal, clientsId: [client] })
  const before = days(eventsOf(client, { type: 'workout' }))

  const [program, start] = [contentOf(programId), contentOf(programId)]
  const extra = (id: string): DayTask => ({ id, type: 'cardio', title: 'Correr', activity: 'Running' })
  for (const [id, day] of Object.entries({ kept: 8, lost: 20 }))
    program.program.weeks = changeDay(program.program.weeks, day, tasks => [...tasks, extra(id)])
  const today = new Date('2030-03-24T23:00Z')
  await server.owner.call('removeProgramToClient', program, programId, 'me', today, OFFSET, start)
  expect(days(eventsOf(client, { type: 'workout' }))).toEqual(before)
  expect(days(eventsOf(client, { type: 'cardio' }))).toEqual(['2030-04-02T10'])
  expect(eventsOf(client, { date: { $gte: cut } })).toEqual([])
  expect(assignmentsOf(client)).toMatchObject([{ endDate: cut, weeksCounter: 2 }])
})

it('does not give the same program twice for the same day', async () => {
  const [has, lacks] = [clientId(11), clientId(12)]
  await give('sampleProgramYear', has)
  expect(await codeOf(give('sampleProgramYear', has))).toBe('programThere')
  const choice = { allClientsCheck: false, filterTags: [], assignAndOr: 'or' as const }
  const gift = {
    typeEvent: 'program',
    event: { _id: 'sampleProgramYear' },
    dateObject: START,
    offset: OFFSET,
  }
  const giveAll = () =>
    server.owner.call('assignMassiveEvents', { ...gift, ...choice, selectedClients: [has, lacks] })
  await giveAll()
  expect([has, lacks].map(id => assignmentsOf(id).length)).toEqual([1, 1])
  expect(await codeOf(giveAll())).toBe('programThere')
})

it('does not archive guests, or clients whose program was removed, at the end of their plan', async () => {
  const content = contentOf('sampleProgramShared')
  const archive: DayTask = { type: 'archiveClient', title: 'Archivar', days: '3' }
  content.program.weeks = changeDay(content.program.weeks, 6, tasks => [...tasks, archive])
  const { _id } = await server.owner.call('addProgramPrivate', content)
  const plan = addPlan({ automations: [{ type: 'initiatePlan', startDate: 'buyDaySP' }] })
  const clients = [addGuest(), addGuest(), addGuest()] as const
  for (const id of clients) buy(id, plan)
  at('2030-03-25T10:01Z')
  for (const id of clients) await give(_id, id)
  at('2030-04-10T10:00Z')
  const [off, guest, leaves] = clients
  const { idClientProgram } = assignmentsOf(off)[0]!
  await server.owner.call('removeProgramCalEventsToClient', _id, idClientProgram, off, true)
  await server.owner.call('stripeChangeToGuest', guest)
  for (const id of [off, leaves])
    await server.owner.call('stripeCancelSubscription', dataOf(id).stripeSubscription!, null, 'Entrenador')
  at('2030-05-10T10:00Z')
  expect(clients.map(id => !!dataOf(id).archived)).toEqual([false, false, true])
  setNow(new Date('2030-03-25T10:00Z'))
})

it('shows clients only the programs that their groups may read, without coming messages', async () => {
  const { client } = server
  await give('sampleProgramRunning', clientId(0))
  const task: DayTask = { type: 'programMsg', title: 'Mensaje', msgText: 'For later', time: '10' }
  transaction(() =>
    db.Programs.change('sampleProgramStrength', ({ program }) => {
      program!.weeks[0]!.weekDays[0]!.dayTasks.push(task)
    }),
  )
  await client.subscribe('getProgram', ['sampleProgramRunning', 'sampleProgramStrength'])
  expect(client.documents('Programs').map(({ _id }) => _id)).toEqual(['sampleProgramStrength'])
  expect(encode(client.messages)).not.toContain('For later')
})

it('archives a client some days after the program, but not before the paid time has ended', async () => {
  const content = contentOf('sampleProgramShared')
  const archive: DayTask = { type: 'archiveClient', title: 'Archivar', days: '3' }
  content.program.weeks = changeDay(content.program.weeks, 6, tasks => [...tasks, archive])
  const { _id } = await server.owner.call('addProgramPrivate', content)
  const until = new Date('2030-04-20T10:00Z')
  const paid = { stripeSubscription: 'sub_1', current_period_end: until }
  const cases: readonly [Partial<Client['subscriptionData']>, day?: string][] = [
    [{}, '04-04'],
    [{ ...paid, status: 'canceled' }, '04-04'],
    [{ archivedAt: until }, '04-20'],
    [{ activeUntil: until }, '04-20'],
    [{ ...paid, status: 'active', cancel_at_period_end: true }, '04-20'],
    [{ ...paid, status: 'trialing', cancel_at_period_end: true }, '04-20'],
    [{ ...paid, status: 'active' }],
  ]
  const clients = cases.map(([data, day]) => {
    const id = addGuest()
    transaction(() => {
      db.Clients.change(id, ({ subscriptionData }) => void Object.assign(subscriptionData, data))
      if (data.activeUntil) archiveAfter(id, data.activeUntil)
    })
    return { id, day }
  })
  for (const { id } of clients) await give(_id, id)
  for (const today of ['04-03', '04-04', '04-19', '04-20']) {
    setNow(new Date(`2030-${today}T21:00Z`))
    runDueWork()
    const expected = clients.map(({ day }) => !!day && day <= today)
    expect(clients.map(({ id }) => !!dataOf(id).archived)).toEqual(expected)
    const tasks = clients.flatMap(({ id }) => eventsOf(id, { type: 'archiveClient' }))
    expect(tasks.map(({ completed }) => completed)).toEqual(expected)
  }
  setNow(new Date('2030-03-25T10:00Z'))
})

it('does not change the calendar of an archived client when the program changes or ends', async () => {
  const client = clientId(10)
  const content = contentOf('sampleProgramStrength')
  const { _id } = await server.owner.call('addProgramPrivate', content)
  await give(_id, client)
  transaction(() => db.Clients.change(client, ({ subscriptionData }) => (subscriptionData.archived = true)))
  const planned = () => [assignmentsOf(client), eventsOf(client)]
  const before = planned()
  content.program.weeks = changeDay(content.program.weeks, 3, () => [])
  content.program.weeks = addWeek(content.program.weeks, tasksByDay(content.program.weeks).slice(0, 7))
  const today = new Date('2030-03-25T00:00Z')
  await server.owner.call('removeProgramToClient', content, _id, 'me', today, OFFSET)
  setNow(new Date('2030-05-01T10:00Z'))
  runDueWork()
  expect(planned()).toEqual(before)
  setNow(new Date('2030-03-25T10:00Z'))
})

it('gives an item once to all clients except the excluded ones, and takes it back', async () => {
  const { owner, collaborator } = server
  const spared = clientId(1)
  const choice = {
    allClientsCheck: true,
    selectedClients: [spared],
    filterTags: [],
    assignAndOr: 'or' as const,
  }
  const workout = { _id: 'sampleWorkoutLegs' }
  const dateObject = new Date('2031-01-10T11:00Z')
  const gift = { event: workout, dateObject, offset: OFFSET, ...choice }
  const own = db.Clients.count({
    'subscriptionData.collaboratorId': COLLABORATORS[0]!,
    'subscriptionData.archived': { $ne: true },
  })
  await collaborator.call('assignMassiveEvents', { typeEvent: 'Workout', ...gift })
  const again = collaborator.call('assignMassiveEvents', { typeEvent: 'workout', ...gift })
  expect(await codeOf(again)).toBe('allHaveIt')
  const given = () =>
    db.CalEvents.find({ 'workout._id': workout._id, date: dateObject, removed: { $ne: true } })
  const isOwn = db.Clients.findOne(spared)!.subscriptionData.collaboratorId!.includes(COLLABORATORS[0]!)
  expect(given()).toHaveLength(own - Number(isOwn))
  expect(await codeOf(owner.call('assignMassiveEvents', { typeEvent: 'nothing', ...gift }))).toBe('notFound')
  const [other] = db.Clients.find({ 'subscriptionData.collaboratorId': { $ne: COLLABORATORS[0]! } })
  const byName = { ...gift, allClientsCheck: false, selectedClients: [clientId(0), other!._id] }
  const toAnother = collaborator.call('assignMassiveEvents', { typeEvent: 'workout', ...byName })
  expect(await codeOf(toAnother)).toBe('notAllYours')

  const held = { unassignId: workout._id, type: 'workout' as const, date: new Date('2031-01-01T00:00Z') }
  await owner.subscribe('clientsMassiveUnasign', { ...held, limit: 2, selectedTags: [], _selectedIds: [] })
  expect([owner.documents('Clients').length, owner.counts.clientsAllCount]).toEqual([2, given().length])
  const removal = { libraryEventId: workout._id, type: held.type, date: held.date, selectedTags: [] }
  const keeps = given()[0]!.clientId
  await owner.call('removeClientCalEvents', { ...removal, clientsId: [] })
  expect(given().length).toBeGreaterThan(1)
  await owner.call('removeClientCalEvents', { ...removal, clientsId: [keeps], inverseSearch: true })
  expect(given().map(({ clientId }) => clientId)).toEqual([keeps])
})
