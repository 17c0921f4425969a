import { afterAll, describe, expect, test, vi } from 'vitest'
import type { Permission } from '@/both/permissions'
import { setNow } from '../../time/clock'
import { CLIENT, clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { runDueWork } from '../../work/dueWork'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer, type TestClient } from '../../testing'

const server = await startTeamServer()
const { owner, collaborator, client, stranger } = server
afterAll(server.stop)

const record = (id = CLIENT) => db.Clients.findOne(id)!
const allow = (permissions: object) =>
  transaction(() =>
    db.Professionals.change(
      PROFESSIONAL,
      professional => void Object.assign(professional.preferences!.colab!, permissions),
    ),
  )

const findShownIds = async (
  who: TestClient,
  collection: 'Clients' | 'Professionals',
  subscribe: () => Promise<() => void>,
) => {
  const end = await subscribe()
  const ids = who.documents(collection).map(({ _id }) => _id)
  end()
  return ids
}

test('shows owners every client of the team, collaborators the assigned ones, and clients only themselves', async () => {
  const cases: [TestClient, string, string[]][] = [
    [owner, CLIENT, [CLIENT]],
    [owner, 'strangerClient', []],
    [collaborator, CLIENT, [CLIENT]],
    [collaborator, 'sampleClient02', []],
    [client, CLIENT, [CLIENT]],
    [client, 'sampleClient02', []],
    [stranger, CLIENT, []],
    [stranger, 'strangerClient', ['strangerClient']],
  ]
  for (const [who, id, expected] of cases) {
    expect(await findShownIds(who, 'Clients', () => who.subscribe('clientProfileByID', id))).toEqual(expected)
  }
  const { userId } = db.Clients.findOne(CLIENT)!
  expect(
    await findShownIds(client, 'Clients', () => client.subscribe('clientProfileByUserIdBasic', userId)),
  ).toEqual([CLIENT])
  expect(
    await findShownIds(owner, 'Clients', () => owner.subscribe('clientProfileByUserIdBasic', userId)),
  ).toEqual([])
  expect(
    await findShownIds(client, 'Professionals', () => client.subscribe('singleProfessionalForClient')),
  ).toEqual([PROFESSIONAL])
})

test('changes only the fields of the profile that are sent', async () => {
  const before = record()
  const info = { _id: CLIENT, name: 'MARÍA', birthdate: '1990-02-28', height: '170', numLimitChat: '' }
  const sent = { ...info, language: 'en' } as const
  await owner.call('updateClientAccount', sent, false, ['presencial', 'maratón 2027'], ['Nutrición'])
  expect(record().personalData, 'clients choose their language themselves').not.toHaveProperty('language')
  expect(record()).toMatchObject({
    tags: ['presencial', 'maratón 2027'],
    personalData: {
      name: 'MARÍA',
      services: ['Nutrición'],
      birthdate: new Date('1990-02-28T00:00Z'),
      surname: before.personalData.surname,
      phone: before.personalData.phone,
    },
    evolution: { height: '170', metrics: before.evolution!.metrics },
    subscriptionData: before.subscriptionData,
  })
  transaction(() =>
    db.Clients.change(CLIENT, ({ subscriptionData }) => {
      subscriptionData.configChat = { numLimitChat: 20, msgPendingSend: 15 }
    }),
  )
  await owner.call('updateClientAccount', { _id: CLIENT, birthdate: '', numLimitChat: '12' }, false)
  expect(record().personalData.birthdate).toBeUndefined()
  expect(record().subscriptionData.configChat).toEqual({ numLimitChat: 12, msgPendingSend: 7 })
})

test('keeps the changes of both users when two of them edit the same client', async () => {
  const _id = CLIENT
  const typed = { phone: '600', notes: '', surname: 'SOLER', tags: ['online', 'fuerza'] }
  await owner.call('updateClientAccount', { _id, ...typed }, false, typed.tags)
  const start = { ...typed, email: 'mistyped@example.com' }

  const save = (who: TestClient, changes: object, tags?: string[]) =>
    codeOf(who.call('updateClientAccount', { _id, ...changes }, false, tags, undefined, start))
  expect(await save(owner, { phone: '611' }, ['online', 'fuerza', 'presencial'])).toBe('done')
  expect(await save(collaborator, { notes: 'x' }, ['online'])).toBe('done')
  expect(await save(collaborator, { phone: '622', surname: 'RUIZ' })).toBe('changedMeanwhile')
  expect(await save(owner, { email: 'another@example.com' })).toBe('changedMeanwhile')
  expect(record()).toMatchObject({
    personalData: { phone: '611', notes: 'x', surname: 'SOLER' },
    tags: ['online', 'presencial'],
  })
})

test('archives a client on the planned day, unless the plan was canceled', async () => {
  const [guest, keptClient, paying] = [clientId(8), clientId(11), clientId(3)]
  const archivedAt = new Date(Date.now() + 5 * 86_400_000)
  for (const _id of [guest, keptClient, paying])
    await owner.call('updateClientAccount', { _id, archivedAt }, false)
  await owner.call('removeArchiveClient', { clientId: keptClient })
  expect(record(guest).subscriptionData).toMatchObject({ archivedAt })
  expect(record(guest).subscriptionData.archived).toBeUndefined()

  setNow(archivedAt)
  runDueWork()
  expect(record(guest).subscriptionData.archived).toBe(true)
  expect(record(paying).subscriptionData).toMatchObject({ archived: true, cancel_at_period_end: true })
  expect(record(keptClient).subscriptionData).not.toHaveProperty('archivedAt')
  expect(record(keptClient).subscriptionData.archived).toBeUndefined()
  setNow(null)
})

test('shows a form that was sent in the list of the client, waiting for answers', async () => {
  const form = db.Forms.findOne({ name: 'Revisión del mes' })!
  const before = record().personalData.forms!.length
  await owner.call('sendInitialForm', CLIENT, form)
  await client.subscribe('clientProfileByUserIdBasic', record().userId)
  const [own] = client.documents('Clients')
  expect(own!.personalData.forms).toHaveLength(before + 1)
  expect(own!.personalData.forms.at(-1)).toMatchObject({ name: form.name, formCompleted: false })
  const sendAgain = () => codeOf(owner.call('sendInitialForm', CLIENT, form))
  expect(await sendAgain(), 'the client still has to answer the first one').toBe('formWaits')
  transaction(() =>
    db.Forms.change(form._id, ({ questions }) => void questions.push({ question: '¿Y el sueño?' })),
  )
  expect(await sendAgain(), 'the form has a new question').toBe('done')
})

test('shows only the messages between the client and the chosen member in the chat history', async () => {
  const texts = async (member: string) =>
    (await owner.call('getChatsByCol', member, CLIENT, 150)).map(({ content }) => content)
  expect(await texts(COLLABORATORS[0]!)).toHaveLength(4)
  expect(await texts(COLLABORATORS[1]!)).toEqual([])
  expect((await owner.call('getChatsByCol', COLLABORATORS[0]!, CLIENT, 1))[0]!.content).toBe('Perfecto 💪')
  await expect(owner.call('getChatsByCol', 'strangerProfessional', CLIENT, 150)).rejects.toThrow(/personGone/)
})

test('shows notes only to the team, and lets only their authors and the owner change them', async () => {
  await collaborator.call('addNote', { note: 'Prefers mornings', client: CLIENT })
  const own = db.Notes.findOne({ note: 'Prefers mornings' })!
  const owners = db.Notes.findOne({ clientId: CLIENT, owner: PROFESSIONAL })!
  await expect(collaborator.call('editNote', 'x', owners._id)).rejects.toThrow(/notAllowed/)
  await owner.call('editNote', 'Prefers evenings', own._id)
  await collaborator.subscribe('allNotes', CLIENT)
  expect(collaborator.documents('Notes')).toContainEqual(
    expect.objectContaining({ note: 'Prefers evenings' }),
  )
  await stranger.subscribe('allNotes')
  expect(stranger.documents('Notes')).toEqual([])
  await expect(client.subscribe('allNotes')).rejects.toThrow(/notAllowed/)
  await expect(client.call('addNote', { note: 'x', client: CLIENT })).rejects.toThrow(/notAllowed/)
})

describe('permissions of collaborators', () => {
  const ask = collaborator.call
  const archivedAt = new Date(Date.now() + 86_400_000)
  const selection = { _clientList: [CLIENT], _allClients: false, _findFilters: {} }
  const tags = { _inputTags: ['online'], overWriteTags: false, forAutomation: false }
  const { stripeSubscription } = record().subscriptionData
  const [receipt, other] = db.Receipts.find({ clientId: CLIENT })

  // The first group of calls cancels the payments. Without that, the client could not be archived in the second group.
  test.each<[Permission, [name: string, call: () => Promise<unknown>][]]>([
    [
      'accessPlanAndProducts',
      [
        ['plan the end of a payment', () => ask('updateClientAccount', { _id: CLIENT, archivedAt }, false)],
        ['cancel that plan', () => ask('removeArchiveClient', { clientId: CLIENT })],
        [
          'cancel the subscription',
          () => ask('stripeCancelSubscription', stripeSubscription!, null, 'Entrenador'),
        ],
        [
          'change the state of a receipt',
          () => ask('updateReceiptState', { receiptId: receipt!._id, newState: 'payed' }),
        ],
        ['delete a receipt', () => ask('removeReceipt', { receiptId: other!._id })],
      ],
    ],
    [
      'editUserInfo',
      [
        ['edit the profile', () => ask('updateClientAccount', { _id: CLIENT, mode: 'hybrid' }, false)],
        ['limit the chat', () => ask('updateConfigChatClient', CLIENT, 5, 5)],
        ['add a tag', () => ask('addMultiTagsClient', { ...tags, ...selection })],
        ['archive', () => ask('archiveClient', { clientId: CLIENT })],
        ['reactivate', () => ask('reactivateClient', CLIENT)],
      ],
    ],
    [
      'addForms',
      [
        [
          'send a form',
          () => ask('sendInitialForm', CLIENT, db.Forms.findOne({ name: 'Hábitos de alimentación' })!),
        ],
      ],
    ],
  ])('%s', async (permission, calls) => {
    allow({ editUserInfo: true, [permission]: false })
    for (const [name, call] of calls) expect([name, await codeOf(call())]).toEqual([name, 'notAllowed'])
    allow({ [permission]: true })
    for (const [name, call] of calls) expect([name, await codeOf(call())]).toEqual([name, 'done'])
  })
})

test('lets collaborators remove only themselves from the trainers of a client', async () => {
  const own = COLLABORATORS[0]!
  const carers = () => record().subscriptionData.collaboratorId
  await owner.call('assignClientToCollaborator', {
    _collaborator: PROFESSIONAL,
    _profId: PROFESSIONAL,
    _clients: [CLIENT],
    _allClients: false,
    _findFilters: {},
  })
  await vi.waitFor(() => expect(carers()).toEqual([own, PROFESSIONAL]))
  const takeOff = (id: string) => codeOf(collaborator.call('deassignPt', id, CLIENT))
  allow({ editUserInfo: false })
  expect(await takeOff(own)).toBe('notAllowed')
  allow({ editUserInfo: true })
  expect(await takeOff(PROFESSIONAL)).toBe('ownerSettles')
  expect(await takeOff(own)).toBe('done')
  expect(carers()).toEqual([PROFESSIONAL])
  transaction(() =>
    db.Clients.change(CLIENT, ({ subscriptionData }) => (subscriptionData.collaboratorId = [own])),
  )
})

test('hides personal data from collaborators without the permission, and keeps it when they save the profile', async () => {
  const end = await collaborator.subscribe('clientProfileByID', CLIENT)
  const before = record()
  const seen = () => collaborator.documents('Clients')[0]!
  expect(seen().personalData).toEqual(before.personalData)
  allow({ user_info: false, editUserInfo: true })
  await vi.waitFor(() => expect(seen()).not.toHaveProperty('evolution.height'))
  const { name, surname, services, initialFormCompleted, initialFormCompletedDate, forms } =
    before.personalData
  const sent = forms!.map(({ questions: _, formId: _from, ...form }) => form)
  const open = { name, surname, services, initialFormCompleted, initialFormCompletedDate, forms: sent }
  expect(seen().personalData).toEqual(open)

  const emptied = { phone: '', notes: '', birthdate: '', gender: '', height: '' } as const
  await collaborator.call('updateClientAccount', { _id: CLIENT, surname: 'Soler', ...emptied }, false)
  expect(record()).toMatchObject({
    personalData: { ...before.personalData, surname: 'Soler' },
    evolution: before.evolution,
  })
  end()
})
