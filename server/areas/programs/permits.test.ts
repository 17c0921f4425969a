import { afterAll, beforeAll, expect, it } from 'vitest'
import type { DayTask, ProgramContent } from '@/both/contract/programs'
import type { Permission } from '@/both/permissions'
import { addWeek } from '@/both/programWeeks'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => {
  server = await startTeamServer()
  transaction(() =>
    db.Clients.change(CLIENT, ({ subscriptionData }) => {
      subscriptionData.collaboratorId = [PROFESSIONAL, COLLABORATORS[0]!]
    }),
  )
})
afterAll(() => server.stop())

const CLIENT = clientId(3)
const FORM = 'sampleFormHabits'
const at = { date: '10:00', duration: 60, sessionType: 'online' } as const
const SESSION: DayTask = { type: 'liveSession', title: 'Técnica', session: { title: 'Técnica', ...at } }
const QUESTIONS: DayTask = { type: 'programForm', title: 'Hábitos', formId: FORM, time: '12' }
const ARCHIVING: DayTask = { type: 'archiveClient', title: 'Archivar', days: '0' }
const TASKS: [Permission, DayTask][] = [
  ['accessSessions', SESSION],
  ['addForms', QUESTIONS],
  ['editUserInfo', ARCHIVING],
]
const programOf = (...tasks: DayTask[]): ProgramContent => {
  const weeks = addWeek<DayTask>([], [tasks])
  return { name: tasks[0]!.title, description: '', weeksCounter: 1, program: { weeks } }
}
const allow = (colab: { [permission in Permission]?: boolean }) =>
  transaction(() => db.Professionals.change(PROFESSIONAL, owner => (owner.preferences!.colab = colab)))

it.each(TASKS)('requires the permission %s for a program with such a task', async (permission, task) => {
  const { owner, collaborator } = server
  const { _id } = await owner.call('addProgramPrivate', programOf(task))
  const give = () => codeOf(collaborator.call('addProgramToClient', { _id }, CLIENT, '', new Date(), 0))
  const write = () => codeOf(collaborator.call('addProgramPrivate', programOf(task)))
  allow({})
  expect([await give(), await write()]).toEqual(['notAllowed', 'notAllowed'])
  allow({ [permission]: true })
  expect([await give(), await write()]).toEqual(['done', 'done'])
})

it('requires the permissions for all programs that follow, and for changed or copied tasks', async () => {
  const { owner, collaborator } = server
  const walk: DayTask = { id: 'walk', type: 'cardio', title: 'Andar', activity: 'Walking' }
  allow({})
  /** Adds a program that belongs to the collaborator, but whose tasks the owner has written. */
  const addProgramOfColleague = async (program: ProgramContent) => {
    const { _id } = await owner.call('addProgramPrivate', program)
    transaction(() => db.Programs.change(_id, draft => (draft.owner = COLLABORATORS[0])))
    return _id
  }
  const last = await addProgramOfColleague(programOf(SESSION))
  const followedBy = (nextProgramId: string): Partial<ProgramContent> => ({
    nextProgram: { nextProgramId, startDate: 'daysBeforeProg', daysBefore: 1 },
  })
  const middle = { ...programOf(walk), ...followedBy(last) }
  const next = await addProgramOfColleague(middle)
  const own = { ...programOf(walk), name: 'Propio' }
  const _id = await addProgramOfColleague(own)
  const update = (id: string, program: ProgramContent, start: ProgramContent) =>
    codeOf(collaborator.call('updateProgram', program, id, start))
  expect(await update(_id, { ...own, ...followedBy(next) }, own)).toBe('notAllowed')
  expect(await update(next, { ...middle, name: 'Otro' }, middle)).toBe('done')
  const give = () => codeOf(collaborator.call('addProgramToClient', { _id: next }, CLIENT, '', new Date(), 0))
  expect(await give()).toBe('notAllowed')

  // Tasks that colleagues have added can be moved to other days, but not copied.
  const tasks = [
    { ...QUESTIONS, id: 'form' },
    { ...ARCHIVING, id: 'archiveClient' },
  ]
  const settled = programOf(...tasks)
  const edited = await addProgramOfColleague(settled)
  const later = tasks.map(task => ({ ...task, title: 'Later', updatedAt: new Date() }))
  const weeksOf = (...days: DayTask[][]) => {
    const weeks = addWeek<DayTask>(addWeek<DayTask>([]), days)
    return { ...settled, weeksCounter: 2, program: { weeks } }
  }
  expect(await update(edited, weeksOf(later, later), settled)).toBe('notAllowed')
  expect(await update(edited, weeksOf([], later), settled)).toBe('done')
})

it('requires the permissions for the group programs and documents that a tag gives', async () => {
  const { owner, collaborator } = server
  const tagged = async (name: string) => {
    await owner.call('createNewTag', { _tagName: name, _automations: [], _type: 'client' })
    return db.Tags.findOne({ name, professionalId: PROFESSIONAL })!._id
  }
  const tags = [await tagged('lunes'), await tagged('martes')]
  const groupId = await owner.call('addCommunityGroup', {
    name: 'Grupo',
    description: '',
    collaboratorId: [],
    tags,
    logic: 'and',
    contentOwner: 'all',
    clientPublications: 'true',
  })
  const { _id: programId } = await owner.call('addProgramPrivate', programOf(TASKS[1]![1]))
  const startDate = new Date().toISOString().slice(0, 10)
  await owner.call('addProgramToGroup', { groupId, programId, startDate, addToCalendar: true })
  transaction(() => {
    db.Clients.change(CLIENT, client => (client.tags = []))
    const document = db.FilesForClients.findOne({ team: PROFESSIONAL })!
    db.FilesForClients.insert({ ...document, _id: 'for readers', visibleAllClients: ['lectores'] })
  })
  await tagged('lectores')
  const add = (name: string) =>
    codeOf(
      collaborator.call('addMultiTagsClient', {
        _inputTags: [name],
        _clientList: [CLIENT],
        _allClients: false,
        _findFilters: {},
        overWriteTags: false,
        forAutomation: false,
      }),
    )
  allow({ editUserInfo: true, fileClient: false })
  expect([await add('lunes'), await add('martes'), await add('lectores')]).toEqual([
    ...['done', 'notAllowed', 'notAllowed'],
  ])
  allow({ editUserInfo: true, addForms: true })
  expect([await add('martes'), await add('lectores')]).toEqual(['done', 'done'])
})

it('checks the tags of a link together with those of the client, by the permissions of the author of the link', async () => {
  const { owner, collaborator } = server
  allow({ addNewClientsCol: true })
  const cases = [
    [collaborator, ['lunes']],
    [owner, ['lunes', 'martes']],
  ] as const
  for (const [at, [maker, expectedTags]] of cases.entries()) {
    const email = `linked${at}@example.com`
    const personalData = { name: 'Ana', surname: 'Mas', email }
    const record = { personalData, subscriptionData: {}, evolution: {} }
    const tagged = { ...record, tags: ['lunes'] }
    const id = await collaborator.call('createClient', tagged, PROFESSIONAL, email, 'clientInvitation')
    const originURL = `http://example.com/?seal=${await maker.call('sealTags', ['martes'])}`
    const answers = { ...record, personalData: { ...personalData, originURL }, tags: ['martes'] }
    const phone = await server.connectAs(email)
    await phone.call('updateClientSignup', id, answers, PROFESSIONAL, email, 'client')
    expect(db.Clients.findOne(id)!.tags).toEqual(expectedTags)
  }
})

it('lets collaborators delete events that they have planned, even without the permission to plan them', async () => {
  const { owner, collaborator } = server
  const form = { clientId: CLIENT, type: 'programForm', title: 'Hábitos', formId: FORM } as const
  const date = new Date(Date.now() + 24 * 3_600_000)
  allow({ addForms: true })
  const own = await collaborator.call('addEventToClient', { ...form, date })
  const others = await owner.call('addEventToClient', { ...form, date })
  allow({})
  const remove = (_id: string) => codeOf(collaborator.call('removeEventToClient', { _id }))
  expect([await remove(own), await remove(others)]).toEqual(['done', 'notAllowed'])
})

it('requires the permission for a single form or message, and refuses a form of another team', async () => {
  const { owner, collaborator } = server
  const event = { clientId: CLIENT, title: 'Mañana', date: new Date(Date.now() + 24 * 3_600_000) }
  const form = { ...event, type: 'programForm', formId: FORM } as const
  allow({})
  const message = { ...form, type: 'programMsg', msgText: 'Hola' } as const
  expect(await codeOf(collaborator.call('addEventToClient', form))).toBe('notAllowed')
  expect(await codeOf(collaborator.call('addEventToClient', message))).toBe('notAllowed')
  transaction(() =>
    db.Forms.insert({ ...db.Forms.findOne(FORM)!, _id: 'foreign', team: 'strangerProfessional' }),
  )
  expect(await codeOf(owner.call('addEventToClient', { ...form, formId: 'foreign' }))).toBe('notFound')
  const archiving = { ...event, type: 'archiveClient', days: '0' }
  expect(await codeOf(collaborator.askAnything('addEventToClient', [archiving]))).toBe('badInput')
})

it('does not let collaborators remove clients from sessions of others, neither by the event nor by the program', async () => {
  const { owner, collaborator } = server
  const { _id } = await owner.call('addProgramPrivate', programOf({ ...SESSION, title: 'Del equipo' }))
  const tomorrow = new Date(Date.now() + 24 * 3_600_000)
  await owner.call('addProgramToClient', { _id }, CLIENT, '', tomorrow, 0)
  const [event] = db.CalEvents.find({ programOrigin: _id })
  const { _id: eventId, idClientProgram } = event!
  const removeSession = () =>
    Promise.all([
      codeOf(collaborator.call('removeEventToClient', { _id: eventId })),
      codeOf(collaborator.call('removeProgramCalEventsToClient', _id, idClientProgram!, CLIENT, true)),
    ])
  expect(await removeSession()).toEqual(['notAllowed', 'notAllowed'])
  expect(db.LiveSessions.findOne(event!.payload!._id!)!.participants).toEqual([CLIENT])
})

it('ignores participants that a stored program contains for a session', async () => {
  const { owner } = server
  const { _id } = await owner.call('addProgramPrivate', programOf(SESSION))
  const booking = { clientId: 'strangerClient', voucherId: 'theirs', canceled: false }
  transaction(() =>
    db.Programs.change(_id, ({ program }) => {
      const [task] = program!.weeks[0]!.weekDays[0]!.dayTasks
      const foreign = {
        participants: ['strangerClient'],
        participantsLog: [booking],
        clientsQueue: ['waits'],
      }
      Object.assign((task as typeof SESSION & { session: object }).session, foreign)
    }),
  )
  await owner.call('addProgramToClient', { _id }, CLIENT, '', new Date(), 0)
  const session = db.LiveSessions.findOne({ programOrigin: _id })!
  expect(session.participantsLog!.map(({ clientId: booked }) => booked)).toEqual([CLIENT])
  expect([session.participants, session.clientsQueue]).toEqual([[CLIENT], undefined])
})

it('refuses a program with too many tasks or too long a text', async () => {
  const { owner } = server
  const days = Array.from({ length: 7 }, () => Array.from({ length: 90 }, () => SESSION))
  const weeksOf = (count: number) =>
    Array.from({ length: count }).reduce<ProgramContent['program']['weeks']>(
      weeks => addWeek(weeks, days),
      [],
    )
  const save = (weeks: number, description = '') =>
    codeOf(
      owner.call('addProgramPrivate', {
        ...programOf(SESSION),
        description,
        program: { weeks: weeksOf(weeks) },
      }),
    )
  expect([await save(3), await save(4), await save(1, 'x'.repeat(10_001))]).toEqual([
    'done',
    'tooLong',
    'tooLong',
  ])
})
