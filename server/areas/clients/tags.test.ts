import { afterAll, expect, test } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import type { NewClient } from '@/both/contract/newClients'
import type { Permission } from '@/both/permissions'
import { COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { mailsNewestFirst } from '../../mails/outbox'
import { db, transaction } from '../../store/store'
import { runDueWork } from '../../work/dueWork'
import { codeOf, startTeamServer, type TestClient } from '../../testing'
import { addGuest, moveTrainerTo } from '../../testingPlans'
import { setNow } from '../../time/clock'
import { giveTags } from './automations'

const server = await startTeamServer()
const { owner, collaborator, client, stranger, visitor } = server
afterAll(server.stop)

const record = (fields: Partial<NewClient> = {}): NewClient => ({
  personalData: { name: 'Nora', surname: 'Vega', email: '' },
  subscriptionData: {},
  evolution: {},
  ...fields,
})
const add = (email: string, fields?: Partial<NewClient>, who = owner) =>
  who.call('createClient', record(fields), PROFESSIONAL, email, 'clientInvitation')
const stored = (id: string) => db.Clients.findOne(id)!
const createTag = (_tagName: string, ..._automations: Automation[]) =>
  owner.call('createNewTag', { _tagName, _automations, _type: 'client' })

test('runs the automations of a new tag once, and those of the tags that it gives', async () => {
  await createTag('revisión')
  await createTag(
    ' Élite ',
    { type: 'iniChat', message: 'Hola' },
    { type: 'clientTags', tags: ['revisión'], overWriteTags: false },
    { type: 'limitChat', numLimitChat: '12' },
    { type: 'clientServices', services: ['Nutrición'] },
  )
  const automations: Automation[] = [
    { type: 'clientTags', tags: ['élite'], overWriteTags: true },
    { type: 'collaborator', collaboratorId: [COLLABORATORS[1]!, 'has left the team'] },
    { type: 'autoForm', formId: ['sampleFormHabits', 'deleted'] },
    { type: 'workoutProgram', programId: 'sampleProgramRunning', startDate: 'buyDayP' },
    { type: 'sessionsBonus', name: 'Diez sesiones', sessions: '10' },
  ]
  const { _id: tagId } = db.Tags.findOne({ name: 'revisión' })!
  // These automations also contain a form and a trainer that do not exist any more.
  transaction(() => db.Tags.change(tagId, tag => (tag.automations = automations)))
  const id = await add('nora@example.com', { tags: ['élite'] })
  const { tags, subscriptionData, personalData, programs } = stored(id)
  expect(tags).toEqual(['élite'])
  expect(programs).toMatchObject([{ idProgram: 'sampleProgramRunning', weeksCounter: 6 }])
  expect(subscriptionData).toMatchObject({
    status: 'activeGuest',
    plan_name: 'Añadido',
    pendingInvitation: true,
    collaboratorId: [COLLABORATORS[1]],
    configChat: { numLimitChat: 12, msgPendingSend: 12 },
  })
  expect(personalData.services).toEqual(['Nutrición'])
  transaction(() => giveTags(id, ['deleted'], true))
  expect(stored(id).tags, 'the tag that should replace them was deleted').toEqual(['élite'])
  // The program may have sent this form, too, so the list can contain it twice.
  expect(personalData.forms).toContainEqual(expect.objectContaining({ name: 'Hábitos y descanso' }))
  await createTag('a correr', {
    type: 'workoutProgram',
    programId: 'sampleProgramRunning',
    startDate: 'nextDayP',
  })
  transaction(() => giveTags(id, ['élite', 'a correr']))
  expect(stored(id).programs).toEqual(programs)
  runDueWork()
  expect(db.Messages.find({ 'to._id': id }).map(({ content }) => content)).toEqual(['Hola'])
  expect(db.Conversations.find({ clientId: id })).toMatchObject([{ active: true, lastMessageText: 'Hola' }])
  expect(subscriptionData.sessionVouchers).toMatchObject([{ name: 'Diez sesiones', sessions: '10' }])
})

test('greets a client in the name of the assigned trainer if the owner does not chat with clients', async () => {
  const setChatWithAll = (withAll: 'yes' | 'no') =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) => {
        preferences!.chat = { ...preferences!.chat, withAll }
      }),
    )
  const colleague: Automation = { type: 'collaborator', collaboratorId: [COLLABORATORS[1]!] }
  await createTag('con saludo', { type: 'iniChat', message: 'Hola' }, colleague)
  const greeter = async (email: string) => {
    const id = await add(email, { tags: ['con saludo'] })
    runDueWork()
    return db.Messages.findOne({ 'to._id': id })!.from._id
  }
  expect(await greeter('open@example.com')).toBe(PROFESSIONAL)
  setChatWithAll('no')
  expect(await greeter('closed@example.com')).toBe(COLLABORATORS[1])
  setChatWithAll('yes')
})

test('keeps changes to the automations of a tag from two windows, and refuses them only for the same automation', async () => {
  const hello: Automation = { id: '1', type: 'iniChat', message: 'Hola' }
  const limit: Automation = { id: '2', type: 'limitChat', numLimitChat: '12' }
  await createTag('dos ventanas', hello, limit)
  const tag = () => db.Tags.findOne({ name: 'dos ventanas' })!
  const _start = [...tag().automations]
  const save = (..._automations: Automation[]) =>
    codeOf(owner.call('updateTags', { _tagId: tag()._id, _automations, _start }))
  expect(await save({ ...hello, id: '3', message: '¡Hola!' }, limit)).toBe('done')
  expect(await save({ ...hello, id: '4' })).toBe('done')
  expect(await save({ ...hello, id: '5', message: 'Hey' }, limit)).toBe('changedMeanwhile')
  expect(tag().automations).toMatchObject([{ type: 'iniChat', message: '¡Hola!' }])
})

test('sends the form of a tag again if the client has answered it before getting the tag again', async () => {
  await createTag('hábitos otra vez', { type: 'autoForm', formId: ['sampleFormHabits'] })
  const id = await add('again@example.com')
  const forms = () => stored(id).personalData.forms!.filter(({ formId }) => formId === 'sampleFormHabits')
  const giveAgain = () =>
    transaction(() => {
      db.Clients.change(id, draft => (draft.tags = []))
      giveTags(id, ['hábitos otra vez'])
    })
  giveAgain()
  giveAgain()
  expect(forms()).toHaveLength(1)
  transaction(() =>
    db.Clients.change(id, ({ personalData }) =>
      personalData.forms!.forEach(form => (form.formCompleted = true)),
    ),
  )
  giveAgain()
  expect(forms()).toHaveLength(2)
})

test('accepts each tag name once in a team, and lets only the owner change tags', async () => {
  const exists = (who: TestClient, _tagName: string) => who.call('existTags', { _tagName, _type: 'client' })
  expect(await exists(owner, ' ONLINE ')).toBe(true)
  expect(await exists(stranger, 'online')).toBe(false)
  await expect(createTag('Online')).rejects.toThrow('tagExists')
  await expect(createTag('  ')).rejects.toThrow('noName')
  for (const who of [collaborator, client, stranger, visitor]) {
    await expect(
      who.call('updateTags', { _tagId: 'sampleTag1', _automations: [], _start: [] }),
    ).rejects.toThrow(/notAllowed|notSignedIn|notFound/)
  }
})

test('lists what uses a tag, and removes a deleted tag everywhere', async () => {
  const count = async () => (await owner.call('clientsCountByTags')).find(({ _id }) => _id === 'sampleTag5')
  const before = await count()
  const id = await add('marathon@example.com', { tags: ['maratón 2027'] })
  expect((await count())!.countClient).toBe(before!.countClient + 1)
  const archive = (archived: boolean) =>
    transaction(() => db.Clients.change(id, client => void (client.subscriptionData.archived = archived)))
  archive(true)
  expect(await count(), 'archived clients do not count, as in the list').toEqual(before)
  archive(false)
  const givesTag: Automation = { type: 'clientTags', tags: ['maratón 2027', 'online'], overWriteTags: false }
  transaction(() => db.SubscriptionPlans.change('samplePlan5', plan => (plan.automations = [givesTag])))
  const tagToFind = { _tagName: 'maratón 2027', _professionalId: PROFESSIONAL }
  transaction(() => {
    const program = [{ programId: 'sampleProgramStrength', startDate: '2030-01-01', addToCalendar: true }]
    const group = { owner: PROFESSIONAL, tags: ['sampleTag5'], program }
    const groupId = db.CommunityGroups.insert({ name: 'Corredores', ...group })
    const workout = { name: 'Cuestas', exercises: [] }
    const post = { groupId, type: 'workout', owner: PROFESSIONAL, createdAt: new Date(), workout } as const
    for (const day of [undefined, '2020-01-01', '2030-01-01']) db.CalEventsCommunity.insert({ ...post, day })
    db.CommunityGroups.insert({ name: 'Corredores de antes', owner: PROFESSIONAL, tags: ['maratón 2027'] })
    const document = db.FilesForClients.findOne({ team: PROFESSIONAL })!
    db.FilesForClients.insert({
      ...document,
      _id: 'paces',
      name: 'Ritmos',
      visibleAllClients: ['maratón 2027'],
    })
    const isFor = { removed: false, tags: ['sampleTag5'] }
    db.Appointments.insert({ ...db.Appointments.findOne()!, ...isFor, _id: 'talk', title: 'Consulta' })
    const date = new Date(Date.now() + 86_400_000)
    db.LiveSessions.insert({ ...db.LiveSessions.findOne()!, ...isFor, _id: 'track', title: 'Pista', date })
  })
  expect(await owner.call('allItemsTags', tagToFind)).toEqual([
    { type: 'subscriptionPlans', count: 1, names: [db.SubscriptionPlans.findOne('samplePlan5')!.name] },
    { type: 'communityGroups', count: 2, names: ['Corredores', 'Corredores de antes'] },
    { type: 'programs', count: 1, names: ['Fuerza desde cero'] },
    { type: 'plannedPosts', count: 1, names: ['Cuestas'] },
    { type: 'documents', count: 1, names: ['Ritmos'] },
    { type: 'videoSessions', count: 1, names: ['Charla: plan para la media maratón'] },
    { type: 'appointments', count: 1, names: ['Consulta'] },
    { type: 'liveSessions', count: 1, names: ['Pista'] },
  ])

  const ofApp = { _tagName: 'online', _professionalId: PROFESSIONAL }
  const app = { type: 'apps', count: 1, names: ['com.example.moreno'] }
  expect(await owner.call('allItemsTags', ofApp), 'the sign-up in the app needs it').toContainEqual(app)

  const invited = { email: 'runner@example.com', name: 'Nil', surname: 'Roca', tags: ['maratón 2027'] }
  await owner.call('addGuest', { _guest: { ...invited, type: 'client' } })
  await owner.subscribe('allGuests', 'client')

  await owner.call('deleteClientTags', { _tagId: 'sampleTag5', _profId: PROFESSIONAL, _type: 'client' })
  expect(stored(id).tags).toEqual([])
  const linkWithoutTag = expect.not.stringContaining('tags') as string
  expect(owner.documents('Guests')).toContainEqual(
    expect.objectContaining({ email: invited.email, url: linkWithoutTag }),
  )
  expect(db.SubscriptionPlans.findOne('samplePlan5')!.automations).toMatchObject([{ tags: ['online'] }])
  expect(await owner.call('allItemsTags', tagToFind)).toEqual([])

  // A new tag with the same name gives no access to items that were limited to the deleted tag.
  await createTag('maratón 2027')
  expect(await owner.call('allItemsTags', tagToFind)).toEqual([])
})

test('keeps the tags of a client if the tag that should replace them was deleted', async () => {
  await createTag('oferta')
  await createTag('bienvenida', { type: 'clientTags', tags: ['oferta'], overWriteTags: true })
  const id = await add('offer@example.com', { tags: ['online'] })
  const { _id: _tagId } = db.Tags.findOne({ name: 'oferta' })!
  await owner.call('deleteClientTags', { _tagId, _profId: PROFESSIONAL, _type: 'client' })
  transaction(() => giveTags(id, ['bienvenida']))
  expect(stored(id).tags).toEqual(['online', 'bienvenida'])
})

test('lets a client who is offered a plan choose a password by a link that works once', async () => {
  const id = await add(' Plan@Example.com', { subscriptionData: { offeredPlans: [{ plan: 'samplePlan2' }] } })
  expect(stored(id).subscriptionData).toMatchObject({
    waitingForOfferedPlan: true,
    offeredPlans: [{ plan: 'samplePlan2' }],
  })
  const mail = mailsNewestFirst()[0]!
  expect(mail).toMatchObject({
    to: 'plan@example.com',
    text: expect.stringContaining('Fuerza en 12 semanas'),
  })
  const token = /nueva-contrasena\/([\w-]+)/.exec(mail.html)![1]!
  await visitor.call('resetPassword', token, 'a new password')
  expect(stored(id).subscriptionData.plan_name).toBe('Invitado')
  const phone = await server.connectAs()
  await phone.call('signIn', 'plan@example.com', 'a new password')
  await expect(visitor.call('resetPassword', token, 'another password')).rejects.toThrow('linkEnded')

  const foreign = { subscriptionData: { offeredPlans: [{ plan: 'another' }] } }
  await expect(add('other@example.com', foreign)).rejects.toThrow('planGone')
  expect(db.Users.findOne({ email: 'other@example.com' })).toBeUndefined()
  await expect(add('plan@example.com')).rejects.toThrow('alreadyClient')
})

test('lets collaborators with the permission add clients, and assigns these to them', async () => {
  const own = db.Professionals.findOne({ 'personalData.email': 'collaborator@example.com' })!._id
  const id = await add(
    'theirs@example.com',
    { subscriptionData: { collaboratorId: ['stranger'] } },
    collaborator,
  )
  expect(stored(id).subscriptionData).toMatchObject({ professionalId: PROFESSIONAL, collaboratorId: [own] })
  const allow = (addNewClientsCol: boolean) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) =>
        Object.assign(preferences!.colab!, { addNewClientsCol }),
      ),
    )
  allow(false)
  await expect(add('no@example.com', {}, collaborator)).rejects.toThrow('notAllowed')
  allow(true)
  await expect(add('no@example.com', {}, client)).rejects.toThrow('notAllowed')
})

test('assigns every new client to a professional who works alone', async () => {
  const id = await add('lonely@example.com', {}, stranger)
  expect(stored(id).subscriptionData).toMatchObject({
    professionalId: 'strangerProfessional',
    collaboratorId: ['strangerProfessional'],
  })
})

test('lets collaborators give a tag only with the permissions for everything that follows from it', async () => {
  const form: Automation = { type: 'autoForm', formId: ['sampleFormHabits'] }
  await createTag('hábitos', form)
  await createTag('con hábitos', { type: 'clientTags', tags: ['hábitos', 'con hábitos'] })
  await createTag('con final', {
    type: 'workoutProgram',
    programId: 'sampleProgramRunning',
    startDate: 'buyDayP',
  })
  const allow = (colab: { [permission in Permission]?: boolean }) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) => (preferences!.colab = colab)),
    )
  const [client] = db.Clients.find({ 'subscriptionData.collaboratorId': COLLABORATORS[0]! })
  const giveTo = (tag: string) =>
    codeOf(
      collaborator.call('addMultiTagsClient', {
        _inputTags: [tag],
        _clientList: [client!._id],
        overWriteTags: false,
        _allClients: false,
        forAutomation: false,
        _findFilters: {},
      }),
    )
  allow({ editUserInfo: true })
  expect(await giveTo('con hábitos')).toBe('notAllowed')
  expect(stored(client!._id).tags).not.toContain('con hábitos')
  allow({ editUserInfo: true, addForms: true })
  expect(await giveTo('con hábitos')).toBe('done')
  expect(stored(client!._id).tags).toContain('hábitos')
  allow({ editUserInfo: true, accessSessions: true, addNewClientsCol: true })
  const tags = { tags: ['con final'] }
  expect(await codeOf(add('another@example.com', tags, collaborator))).toBe('notAllowed')
})

test('starts a program on the trainer’s next Monday if the client has not opened the app yet', async () => {
  const automation = { type: 'workoutProgram', programId: 'sampleProgramRunning' } as const
  await createTag('desde el lunes', { ...automation, startDate: 'nextMondayP' })
  // It is still Sunday in Mexico, but Monday in Europe.
  setNow(new Date('2027-01-11T00:30Z'))
  moveTrainerTo('America/Mexico_City')
  const invited = await add('sunday@example.com', { tags: ['desde el lunes'] })
  const withoutAccount = addGuest()
  transaction(() => giveTags(withoutAccount, ['desde el lunes']))
  setNow(null)
  for (const id of [invited, withoutAccount])
    expect(stored(id).programs).toMatchObject([{ startDay: '2027-01-11' }])
})
