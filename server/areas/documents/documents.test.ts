import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { DocumentContent } from '@/both/contract/documents'
import { CLIENT, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer, insertTags, type TestClient } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => {
  server = await startTeamServer()
  insertTags(PROFESSIONAL, 'a', 'b')
})
afterAll(() => server.stop())

const content = (
  name: string,
  visibleAllClients: DocumentContent['visibleAllClients'] = false,
): DocumentContent => ({ name, visibleAllClients, description: '' })

/** Stores a file as if this user had uploaded it. */
const fileOf = (email: string) =>
  transaction(() => {
    const { _id: _, ...file } = db.Documents.findOne()!
    return db.Documents.insert({ ...file, userId: db.Users.findOne({ email })!._id })
  })
const add = async (who: TestClient, email: string, document: DocumentContent, notification?: string) =>
  (await who.call('addDocument', { ...document, docId: fileOf(email) }, notification ?? false))._id

const OWNER = 'professional@example.com'
const messagesToClient = () => db.Messages.count({ 'to._id': CLIENT, content: 'Un documento nuevo' })

it('shows a client the documents for all clients, for the client’s tags, and for this client', async () => {
  const { owner, client, stranger } = server
  transaction(() => db.Clients.change(CLIENT, draft => Object.assign(draft, { tags: ['a'], documents: [] })))
  const ids = {
    all: await add(owner, OWNER, content('Todos', true)),
    tag: await add(owner, OWNER, content('Etiqueta', ['a', 'b'])),
    other: await add(owner, OWNER, content('Otra', ['b'])),
    one: await add(owner, OWNER, content('Uno')),
  }
  const shown = async () => {
    const ends = await Promise.all([client.subscribe('docsForClient'), client.subscribe('allFilesForClient')])
    const seen = client.documents('FilesForClients')
    expect(client.documents('Documents')).toHaveLength(seen.length)
    for (const end of ends) end()
    return Object.entries(ids).flatMap(([name, id]) => (seen.some(({ _id }) => _id === id) ? name : []))
  }
  expect(await shown()).toEqual(['all', 'tag'])
  await owner.call('newAccessToDocument', ids.one, CLIENT)
  expect(await shown()).toEqual(['all', 'tag', 'one'])
  expect(await codeOf(stranger.call('newAccessToDocument', ids.one, 'strangerClient'))).toBe('notFound')
  await owner.call('removeAccessToDocument', ids.one, CLIENT)
  await owner.call('updateDoc', content('Todos'), ids.all, content('Todos', true))
  expect(await shown()).toEqual(['tag'])
  transaction(() => db.Clients.change(CLIENT, draft => (draft.subscriptionData.archived = true)))
  expect(await shown()).toEqual([])
  transaction(() => db.Clients.change(CLIENT, draft => (draft.subscriptionData.archived = false)))
})

it('gives a document to many clients at once, and takes it back', async () => {
  const { owner } = server
  const _id = await add(owner, OWNER, content('Para muchos'))
  const holders = () => db.Clients.find({ documents: _id }).map(client => client._id)
  const excluded = db.Clients.findOne({
    'subscriptionData.professionalId': PROFESSIONAL,
    _id: { $ne: CLIENT },
  })!._id
  const give = () =>
    owner.call('assignMassiveEvents', {
      typeEvent: 'documento',
      event: { _id },
      selectedClients: [excluded],
      allClientsCheck: true,
      filterTags: [],
      assignAndOr: 'or',
    })
  await give()
  expect(await codeOf(give())).toBe('allHaveIt')
  expect(holders()).toContain(CLIENT)
  expect(holders()).not.toContain(excluded)
  const isUnassigned = { 'subscriptionData.collaboratorId.0': { $exists: false } }
  expect(db.Clients.count({ documents: _id, ...isUnassigned }), 'clients without a trainer').toBe(0)
  await owner.call('removeClientCalEvents', {
    libraryEventId: _id,
    type: 'document',
    date: new Date(),
    clientsId: [CLIENT],
    selectedTags: [],
    inverseSearch: true,
  })
  expect(holders()).toEqual([CLIENT])
})

it('announces only documents that all clients can see, and refuses files of other users', async () => {
  const { owner } = server
  await add(owner, OWNER, content('Oculto', ['a']), 'Un documento nuevo')
  expect(messagesToClient()).toBe(0)
  await add(owner, OWNER, content('Visible', true), 'Un documento nuevo')
  await vi.waitFor(() => expect(messagesToClient()).toBe(1))
  const foreign = { ...content('Ajeno'), docId: fileOf('client@example.com') }
  expect(await codeOf(owner.call('addDocument', foreign, false))).toBe('notFound')
})

it('keeps the id and the audience of a document when the owner approves it', async () => {
  const { owner, collaborator } = server
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, draft =>
      Object.assign(draft.preferences!.colab!, { validateContent: true }),
    ),
  )
  const _id = await add(
    collaborator,
    'collaborator@example.com',
    content('Nuevo', ['a']),
    'Un documento nuevo',
  )
  expect(db.FilesForClients.findOne(_id)).toBeUndefined()
  await owner.call('updateDocToValidate', content('Corregido', ['a']), _id, content('Nuevo', ['a']))
  const { handedInAt } = db.ItemsToValidate.findOne(_id)!
  await owner.call('validateDocument', _id, 'Un documento nuevo', handedInAt)
  expect(db.FilesForClients.findOne(_id)).toMatchObject({ name: 'Corregido', visibleAllClients: ['a'] })
  expect(messagesToClient()).toBe(1)
})
