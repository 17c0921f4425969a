import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import type { Client, ClientFilter, FindFilters } from '@/both/contract/clients'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { storeFile } from '../../http/files'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer, type TestClient } from '../../testing'
import { sendMessage } from '../chat/sendMessage'

const server = await startTeamServer()
const { owner, collaborator, client, stranger } = server
afterAll(server.stop)

type Filters = {
  search?: string
  tags?: string[]
  andOr?: 'and' | 'or'
  filter?: ClientFilter
  limit?: number
}

const list = async (who: TestClient, { search, tags, andOr, filter, limit = 1000 }: Filters) => {
  const end = await who.subscribe('clientsAssigned', limit, search, tags, andOr, filter)
  const clients = who.documents('Clients') as Client[]
  end()
  return { clients, count: who.counts.clientsAllCount }
}
const change = (id: string, edit: (client: Client) => void) => transaction(() => db.Clients.change(id, edit))

describe('the list of clients', () => {
  test('shows each of its four tables with the clients that the user may see', async () => {
    const isAssigned = ({ subscriptionData: { collaboratorId } }: Client) => !!collaboratorId?.length
    const tables: [ClientFilter, (client: Client) => boolean][] = [
      [{}, ({ subscriptionData }) => !subscriptionData.archived],
      [{ asignated: true }, client => !client.subscriptionData.archived && isAssigned(client)],
      [{ asignated: false }, client => !client.subscriptionData.archived && !isAssigned(client)],
      [{ asignated: null }, ({ subscriptionData }) => !!subscriptionData.archived],
    ]
    const everyone = db.Clients.find({ 'subscriptionData.professionalId': PROFESSIONAL })
    for (const [filter, belongs] of tables) {
      const expected = everyone.filter(belongs).map(({ _id }) => _id)
      expect(expected.length).toBeGreaterThan(0)
      const { clients, count } = await list(owner, { filter })
      expect(clients.map(({ _id }) => _id).sort()).toEqual(expected.sort())
      expect(count).toBe(expected.length)

      const own = (await list(collaborator, { filter })).clients
      expect(
        own.every(({ subscriptionData }) => subscriptionData.collaboratorId!.includes(COLLABORATORS[0]!)),
      ).toBe(true)
      expect(own.length).toBeLessThan(expected.length)
    }
    expect((await list(stranger, {})).clients.map(({ _id }) => _id)).toEqual(['strangerClient'])
    await expect(list(client, {})).rejects.toThrow('notAllowed')
  })

  test('shows emails to collaborators only with the permission of the owner', async () => {
    const allow = (user_info: boolean) =>
      transaction(() =>
        db.Professionals.change(PROFESSIONAL, ({ preferences }) =>
          Object.assign(preferences!.colab!, { user_info }),
        ),
      )
    const mails = async () =>
      (await list(collaborator, {})).clients.flatMap(({ personalData }) => personalData.email ?? [])
    expect((await mails()).length).toBeGreaterThan(0)
    allow(false)
    expect(await mails()).toEqual([])
    expect((await list(collaborator, { search: 'example.com' })).clients).toEqual([])
    allow(true)
  })

  test.each([
    ['ibanez', ['Begoña Ibáñez']],
    ['PEÑA hu', ['Hugo Peña']],
    ["o'connor", ["Charlotte O'Connor"]],
    ['.*', []],
    ['james.whitfield@', ['James Whitfield']],
  ])('searches for "%s" literally, without accents, word by word', async (search, expected) => {
    const { clients } = await list(owner, { search })
    expect(clients.map(({ personalData }) => `${personalData.name} ${personalData.surname}`)).toEqual(
      expected,
    )
  })

  test('returns one page in the chosen order, and the number of all clients', async () => {
    const filter = { orderBy: 'personalData.name', order: 1 } as const
    const page = await list(owner, { filter, limit: 7 })
    const all = await list(owner, { filter })
    expect(page.clients).toEqual(all.clients.slice(0, 7))
    expect(page.count).toBe(all.clients.length)
    const names = all.clients.map(({ personalData }) => `${personalData.name} ${personalData.surname}`)
    expect(names).toEqual(names.toSorted(new Intl.Collator('en', { sensitivity: 'base' }).compare))

    const byActivity = (await list(owner, { filter: { order: 1 } })).clients
    const times = byActivity.map(({ subscriptionData, createdAt }) =>
      Math.max(+(subscriptionData.compliance?.lastCalEventCompleted ?? 0), +createdAt!),
    )
    expect(times).toEqual(times.toSorted((one, other) => one - other))
  })

  test('filters by tags, statuses and trainers', async () => {
    const tags = ['online', 'fuerza']
    const filter = { tagsNames: true }
    const some = (await list(owner, { tags, andOr: 'or', filter })).clients
    const both = (await list(owner, { tags, andOr: 'and', filter })).clients
    expect(both.length).toBeGreaterThan(0)
    expect(both).toEqual(some.filter(client => tags.every(tag => client.tags!.includes(tag))))
    expect(some.length).toBeGreaterThan(both.length)

    const ended = (await list(owner, { filter: { status: ['canceled'] } })).clients
    const running = (await list(owner, { filter: { status: ['active'] } })).clients
    expect(ended.some(({ subscriptionData }) => subscriptionData.status === 'active')).toBe(true)
    expect(running.filter(({ _id }) => ended.some(other => other._id === _id))).toEqual([])

    const { clients } = await list(collaborator, { filter: { professional: PROFESSIONAL } })
    expect(clients.length).toBeGreaterThan(0)
    for (const { subscriptionData } of clients) {
      expect(subscriptionData.collaboratorId).toEqual(
        expect.arrayContaining([PROFESSIONAL, COLLABORATORS[0]]),
      )
    }
  })
})

describe('a bulk action', () => {
  const createTag = (name: string) =>
    transaction(() => {
      return db.Tags.insert({
        name,
        type: 'client',
        professionalId: PROFESSIONAL,
        automations: [],
        createdAt: new Date(),
      })
    })
  beforeAll(() => ['verano', 'otoño', 'invierno', 'primavera'].forEach(createTag))
  const tag = (who: TestClient, name: string, selection: { clients?: string[]; filters?: FindFilters }) =>
    who.call('addMultiTagsClient', {
      _inputTags: [name],
      overWriteTags: false,
      forAutomation: false,
      _clientList: selection.clients ?? [],
      _allClients: !!selection.filters,
      _findFilters: selection.filters ?? {},
    })
  const tagged = (name: string) =>
    db.Clients.find({ tags: name })
      .map(({ _id }) => _id)
      .sort()

  test('changes all matching clients except the excluded ones, also those after the first page', async () => {
    const _filter = { asignated: true, status: ['active' as const] }
    const matching = (await list(owner, { filter: _filter })).clients.map(({ _id }) => _id)
    expect(matching.length).toBeGreaterThan(20)
    const _excludedClients = [matching[3]!, matching[25]!]
    await tag(owner, 'verano', { filters: { _excludedClients, _filter } })
    expect(tagged('verano')).toEqual(matching.filter(id => !_excludedClients.includes(id)).sort())
  })

  test('leaves out clients who were added after the user confirmed it, and refuses a deleted tag', async () => {
    const filters = { _filter: { asignated: false } }
    const announced = await owner.call('findClientIds', filters)
    const newcomer = { personalData: { name: 'Nora' }, subscriptionData: { professionalId: PROFESSIONAL } }
    const id = transaction(() => db.Clients.insert(newcomer))
    const withGone = { clients: [...announced, clientId(0)], filters }
    expect(await tag(owner, 'primavera', withGone), 'only the clients who still match').toBe(announced.length)
    expect(tagged('primavera')).toEqual(announced.sort())

    transaction(() => db.Tags.remove(createTag('efímera')))
    expect(await codeOf(tag(owner, 'efímera', { filters }))).toBe('tagDeleted')
    transaction(() => db.Clients.remove(id))
  })

  test('changes exactly the selected clients, and refuses clients of another team', async () => {
    await tag(owner, 'otoño', { clients: [clientId(0), clientId(1)] })
    expect(tagged('otoño')).toEqual([clientId(0), clientId(1)])
    const others = tag(owner, 'invierno', { clients: [clientId(0), 'strangerClient'] })
    expect(await codeOf(others)).toBe('notAllYours')
    expect(tagged('invierno')).toEqual([])
    await expect(tag(client, 'primavera', { clients: [clientId(0)] })).rejects.toThrow('notAllowed')
  })

  test('assigns clients to a member of the team, who can replace other members', async () => {
    const assign = (
      who: TestClient,
      _collaborator: string,
      _replaces?: boolean | string[],
      _filter = {} as { professional?: string },
    ) =>
      who.call('assignClientToCollaborator', {
        _collaborator,
        _replaces,
        _clients: [clientId(0)],
        _profId: PROFESSIONAL,
        _allClients: false,
        _findFilters: { _filter },
      })
    const [one, other] = COLLABORATORS as [string, string]
    const carers = () => db.Clients.findOne(clientId(0))!.subscriptionData.collaboratorId
    await assign(owner, other)
    expect(carers()).toEqual(COLLABORATORS)
    await assign(owner, PROFESSIONAL, [one])
    expect(carers(), 'only the given member is replaced').toEqual([other, PROFESSIONAL])
    await assign(owner, one, true, { professional: other })
    expect(carers(), 'older pages replace the member whose clients they show').toEqual([PROFESSIONAL, one])
    await assign(owner, other, true)
    expect(carers()).toEqual([other])
    await assign(owner, one)
    await expect(assign(owner, 'strangerProfessional')).rejects.toThrow('personGone')
    await expect(assign(collaborator, one)).rejects.toThrow('notAllowed')
  })
})

describe('a client who pays by card', () => {
  test('can only be archived or deleted after the subscription was canceled', async () => {
    const id = clientId(3)
    const { stripeSubscription } = db.Clients.findOne(id)!.subscriptionData
    await expect(owner.call('archiveClient', { clientId: id })).rejects.toThrow('stillPays')
    await expect(stranger.call('stripeCancelSubscription', stripeSubscription!, 'acct', 'X')).rejects.toThrow(
      'notFound',
    )
    await owner.call('stripeCancelSubscription', stripeSubscription!, 'acct', 'Marta Moreno')
    expect(db.Clients.findOne(id)!.subscriptionData).toMatchObject({
      cancel_at_period_end: true,
      canceledBy: 'Entrenador',
    })
    await owner.call('archiveClient', { clientId: id })
    expect((await owner.call('getClientArchived')).map(({ _id }) => _id)).toContain(id)

    await owner.call('reactivateClient', id)
    expect(db.Clients.findOne(id)!.subscriptionData).not.toHaveProperty('archived')
    await expect(collaborator.call('deleteClient', id)).rejects.toThrow('notAllowed')
    await owner.call('addNote', { note: 'Hernia discal', client: id })
    const event = { clientId: id, type: 'cardio', title: 'Correr', date: new Date() } as const
    await owner.call('addEventToClient', event)
    transaction(() => sendMessage({ from: PROFESSIONAL, to: id, type: 'text', content: 'Hola' }))
    const { _id: post, reactions } = db.CalEventsCommunity.findOne({ owner: PROFESSIONAL })!
    transaction(() =>
      db.CalEventsCommunity.change(
        post,
        draft => (draft.reactions = { ...reactions, love: [PROFESSIONAL, id] }),
      ),
    )
    const pictures = db.Images.count({ 'meta.clientId': { $ne: id } })
    await storeFile('VoiceNotes', 'note.wav', Buffer.from('Hola'), { from: PROFESSIONAL, to: id })
    await owner.call('deleteClient', id)
    expect(db.VoiceNotes.count({ 'meta.to': id })).toBe(0)
    expect(db.CalEventsCommunity.findOne(post)!.reactions!.love).toEqual([PROFESSIONAL])
    expect(db.Images.count()).toBe(pictures)
    expect(db.Clients.findOne(id)).toBeUndefined()
    expect(db.Notes.find({ clientId: id })).toEqual([])
    expect(db.CalEvents.find({ clientId: id })).toEqual([])
    expect(db.Conversations.find({ clientId: id })).toEqual([])
    expect(db.Messages.find({ 'to._id': id })).toEqual([])
  })

  test('leaves a free place in a session, but no name in the history and no unread mark in the chats when deleted', async () => {
    const id = clientId(12)
    change(id, ({ subscriptionData }) => (subscriptionData.status = 'activeGuest'))
    change(id, ({ subscriptionData }) => delete subscriptionData.stripeSubscription)
    const hasNews = () => db.Professionals.findOne(COLLABORATORS[1]!)!.notifications?.chat
    const session = db.LiveSessions.findOne({ owner: PROFESSIONAL, date: { $gt: new Date() } })!._id
    const isIn = () => db.LiveSessions.findOne(session)!.participants!.includes(id)
    await owner.call('addLiveSessionClient', session, id)
    const [other] = db.Clients.find({ _id: clientId(13) })
    transaction(() => {
      for (const { _id } of db.Conversations.find({ professionalId: COLLABORATORS[1] }))
        db.Conversations.remove(_id)
      for (const _id of [id, other!._id]) {
        db.Clients.change(
          _id,
          ({ subscriptionData }) => (subscriptionData.collaboratorId = [COLLABORATORS[1]!]),
        )
        sendMessage({ from: _id, to: COLLABORATORS[1]!, type: 'text', content: 'Hola' })
      }
    })
    await owner.call('deleteClient', id)
    expect([isIn(), hasNews()]).toEqual([false, true])
    expect(db.ActivityHistory.count({ clientId: id })).toBe(0)
    await owner.call('deassignPt', COLLABORATORS[1]!, other!._id)
    expect(hasNews()).toBe(false)
  })

  test('stays unchanged if the card provider does not know the subscription', async () => {
    change(clientId(4), ({ subscriptionData }) => (subscriptionData.stripeSubscription = 'sub_gone'))
    await expect(owner.call('stripeCancelSubscription', 'sub_gone', null, 'X')).rejects.toThrow(
      'noSubscription',
    )
    expect(db.Clients.findOne(clientId(4))!.subscriptionData.cancel_at_period_end).toBeUndefined()
  })
})

test('an exported file can be read once, and only by the user who has exported it', async () => {
  const rows = [
    { Nombre: 'Ana', Tipo: 'Límite; plazas' },
    { Nombre: '=1+1', Tipo: null },
  ]
  const token = await owner.call('export2CSV', rows, 'Leads.csv')
  await expect(stranger.call('readFile', token)).rejects.toThrow('notFound')
  expect(await owner.call('readFile', token)).toBe(`Nombre;Tipo\r\nAna;"Límite; plazas"\r\n'=1+1;\r\n`)
  await expect(owner.call('readFile', token)).rejects.toThrow('notFound')
  await expect(owner.call('readFile', '/etc/passwd')).rejects.toThrow('notFound')

  const wide = Array.from({ length: 8000 }, (_, n) => ({ [`Column ${n}`]: 'x' }))
  await expect(owner.call('export2CSV', wide, 'Leads.csv')).rejects.toThrow('tableTooLarge')
})

test('counts and exports all leads of a period, also those that the search leaves out', async () => {
  const addLead = (_id: string, day: number, type?: string) =>
    db.Leads.insert({
      _id,
      professionalId: PROFESSIONAL,
      name: _id,
      email: `${_id}@mail.es`,
      type,
      createdAt: new Date(Date.UTC(2020, 2, day, 23, 30)),
    })
  transaction(() => [addLead('Zoe', 3, 'goal'), addLead('Álvaro', 4), addLead('Bea', 9)])
  const march = { from: new Date(Date.UTC(2020, 2, 3)), until: new Date(Date.UTC(2020, 2, 6)) }
  const end = await owner.subscribe('allLeads', { page: 1, pageSize: 20, search: 'objetivo zoe' }, march)
  expect(owner.documents('Leads').map(({ _id }) => _id)).toEqual(['Zoe'])
  expect(owner.counts).toMatchObject({ found: 1, inPeriod: 2 })
  end()
  const file = await owner.call('readFile', await owner.call('exportLeads', march))
  expect(file.split('\r\n')).toEqual([
    'Nombre;Apellidos;Email;Producto;Fecha;Tipo',
    'Álvaro;;Álvaro@mail.es;;05/03/2020;Límite de plazas',
    'Zoe;;Zoe@mail.es;;04/03/2020;Abandono/dejo el registro en: Completar objetivo ',
    '',
  ])
})
