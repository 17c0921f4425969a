import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { FILE_COLLECTIONS } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'
import { Caller } from '../rights/caller'
import { runAsCaller } from '../rights/currentCaller'
import type { Refused } from '../rights/refuse'
import { issueToken } from '../rights/signIns'
import { ACCOUNTS, clientId, COLLABORATORS, PROFESSIONAL } from '../demo/core'
import { storeFile } from '../http/files'
import { isOpen } from '../http/fileAccess'
import { settings } from '../settings'
import { db, transaction } from '../store/store'
import { now, setNow } from '../time/clock'
import type { TableName } from '../store/serverTables'
import { cardOf, startTeamServer } from '../testing'
import { runDueWork } from '../work/dueWork'
import { userByEmail } from './accounts/accounts'
import { fileReferences } from './files'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const me = clientId(0)
const linkTo = ({ _collectionName, _id }: FileDocument) =>
  `${server.address}/cdn/storage/${_collectionName}/${_id}/original/${_id}`

const readerCookie = async (email: string) => {
  const headers = { authorization: `Bearer ${issueToken(userByEmail(email)!._id)}` }
  const answer = await fetch(`${server.address}/reader`, { method: 'POST', headers })
  const cookie = answer.headers.get('set-cookie')!
  expect(cookie).toMatch(/Path=\/cdn\/storage; HttpOnly; SameSite=Lax/)
  return cookie.split(';')[0]!
}
const opens = async (file: FileDocument, email?: string) =>
  (await fetch(linkTo(file), { headers: email ? { cookie: await readerCookie(email) } : {} })).ok

it('lists every field in which a stored document refers to a private file', () => {
  const files = new Map(
    FILE_COLLECTIONS.flatMap(name => db[name].find().map(file => [file._id, file as FileDocument])),
  )
  const unknown = new Set<string>()
  const look = (table: string, value: unknown, path: string) => {
    if (typeof value === 'string') {
      const file = files.get(value.split('.')[0]!)
      const isKnown = fileReferences.some(naming => naming.table === table && naming.paths.includes(path))
      if (file && !isOpen(file) && !isKnown) unknown.add(`${table} ${path}`)
    } else if (Array.isArray(value)) value.forEach(each => look(table, each, path))
    else if (value && typeof value === 'object')
      for (const [key, each] of Object.entries(value)) look(table, each, path ? `${path}.${key}` : key)
  }
  for (const table of Object.keys(db) as TableName[]) {
    if ((FILE_COLLECTIONS as readonly string[]).includes(table)) continue
    // Ignores due work about the file itself: to delete it if it is not used, and to remove the location from a photo.
    const aboutFiles = { kind: { $nin: ['removeUnnamed', 'clearLocation'] } }
    const naming = table === 'DueWork' ? db.DueWork.find(aboutFiles) : db[table].find()
    for (const document of naming) look(table, document, '')
  }
  expect([...unknown]).toEqual([])
})

it('deletes an uploaded file that no document uses, but only after 92 days', async () => {
  const [unnamed, named, lasting] = await Promise.all(
    ['chatImage', 'chatImage', 'exercisePhoto'].map(type =>
      storeFile('Images', 'a.txt', Buffer.from('content'), { type }),
    ),
  )
  const left = () => [unnamed, named, lasting].map(sent => !!db.Images.findOne(sent!._id))
  const wait = (days: number) => {
    setNow(new Date(now().getTime() + days * 24 * 3_600_000))
    runDueWork()
  }
  wait(80)
  expect(left()).toEqual([true, true, true])
  transaction(() => db.Clients.change(me, client => (client.imgId = named!._id)))
  wait(20)
  expect(left()).toEqual([false, true, true])
  setNow(null)
})

const file = (name: 'Images' | 'Documents' | 'VoiceNotes', uploader = ACCOUNTS.client) =>
  storeFile(name, 'a.txt', Buffer.from('content'), {}).then(stored => {
    transaction(() => db[name].change(stored._id, draft => void (draft.userId = userByEmail(uploader)!._id)))
    return stored
  })
const set = (photo: FileDocument, date = new Date('2026-01-02')) => ({ date, front: photo._id })

it('lets users open a file if they may read a document that refers to it', async () => {
  const [body, talk, colleagues, post, note, spoken, guide, unsaved, face] = await Promise.all([
    file('Images', ACCOUNTS.collaborator),
    file('Images'),
    file('Images'),
    file('Images'),
    file('VoiceNotes', ACCOUNTS.professional),
    file('VoiceNotes', ACCOUNTS.professional),
    file('Documents', ACCOUNTS.professional),
    file('Images'),
    file('Images'),
  ])
  const { professional, collaborator, client } = ACCOUNTS
  const { calEvent, ...day } = { calEvent: 'plannedNote', day: '2026-01-02', date: new Date('2026-01-02') }
  transaction(() => {
    db.Clients.change(me, draft => {
      Object.assign(draft, { evolution: { photos: [set(body)] }, imgId: face._id })
      draft.subscriptionData.collaboratorId = [COLLABORATORS[0]!]
    })
    const photo = { type: 'photo', from: { _id: me }, createdAt: new Date() } as const
    db.Messages.insert({ ...photo, to: { _id: PROFESSIONAL }, content: `${talk._id}.txt` })
    db.Messages.insert({ ...photo, to: { _id: COLLABORATORS[0]! }, content: `${colleagues._id}.txt` })
    db.Messages.insert({ ...photo, type: 'text', to: { _id: PROFESSIONAL }, content: guide._id })
    const group = { groupId: 'sampleGroupAll', owner: PROFESSIONAL, createdAt: new Date(), reactions: {} }
    db.CalEventsCommunity.insert({ ...group, type: 'image', content: `${post._id}.txt` } as never)
    const content = { type: 'audio', id: note._id, duration: '00:01' }
    const planned = { clientId: me, type: 'programMsg', completed: false, removed: false, content, ...day }
    db.CalEvents.insert({ _id: calEvent, professionalId: PROFESSIONAL, ...planned } as never)
    const dayTasks = [{ type: 'programMsg', content: { ...content, id: spoken._id } }]
    const left = { team: PROFESSIONAL, owner: PROFESSIONAL, public: false, removed: true }
    db.Programs.insert({
      ...left,
      name: 'De un grupo',
      program: { weeks: [{ weekDays: [{ dayTasks }] }] },
    } as never)
    const document = { name: 'Guía', description: '', docId: guide._id, team: PROFESSIONAL }
    db.FilesForClients.insert({ ...document, owner: PROFESSIONAL, visibleAllClients: false } as never)
  })

  const readers = [undefined, client, collaborator, professional, 'stranger@example.com']
  const seenBy = async (of: FileDocument) => {
    const answers = await Promise.all(readers.map(async email => [email, await opens(of, email)] as const))
    return answers.flatMap(([email, isOpened]) => (isOpened ? (email ?? 'anybody') : []))
  }
  expect(await seenBy(body)).toEqual([client, collaborator, professional])
  expect(await seenBy(talk)).toEqual([client, professional])
  expect(await seenBy(colleagues), 'the owner reads it in the chat history').toEqual([
    client,
    collaborator,
    professional,
  ])
  expect(await seenBy(post)).toEqual([client, collaborator, professional])
  expect(await seenBy(note), 'the client cannot open a message before it is sent').toEqual([
    collaborator,
    professional,
  ])
  expect(await seenBy(spoken), 'a program that was removed from the library').toEqual([
    collaborator,
    professional,
  ])
  expect(await seenBy(guide), 'not the client, who has typed its id in a text message').toEqual([
    collaborator,
    professional,
  ])
  expect(await seenBy(unsaved)).toEqual([client])
  const ofNobody = await storeFile('Images', 'a.txt', Buffer.from('content'), {})
  expect(await seenBy(ofNobody), 'a file that was uploaded without an account').toEqual([])
  expect(await seenBy(face)).toContain('anybody')

  transaction(() => {
    db.CalEvents.change(calEvent, draft => void (draft.completed = true))
    db.Clients.change(me, ({ subscriptionData }) => (subscriptionData.collaboratorId = [COLLABORATORS[1]!]))
  })
  expect(await seenBy(note)).toEqual([client, professional])
  expect(await seenBy(body), 'not the former trainer of the client').toEqual([client, professional])

  const key = await server.owner.call('documentKey', guide._id)
  expect((await fetch(`${linkTo(guide)}?key=${key}`)).ok).toBe(true)
  expect((await fetch(`${linkTo(body)}?key=${key}`)).status).toBe(404)
  await expect(server.client.call('documentKey', guide._id)).rejects.toThrow('notFound')
})

it('refuses the id of a file of another user in every field that refers to files', async () => {
  const [own, others] = await Promise.all([file('Images'), file('Images', ACCOUNTS.collaborator)])
  const shared = db.Documents.findOne(db.FilesForClients.findOne({ visibleAllClients: true })!.docId)!
  const caller = new Caller({
    userId: userByEmail(ACCOUNTS.client)!._id,
    network: '',
    signIn: () => undefined,
    signOut: () => undefined,
  })
  const nested = (path: string, value: unknown): object =>
    path.split('.').reduceRight<unknown>((inner, step) => ({ [step]: inner }), value) as object
  const isRefused = (table: TableName, path: string, { _id }: FileDocument, from = me) => {
    const type = table === 'CalEventsCommunity' ? 'image' : 'photo'
    try {
      runAsCaller(caller, () =>
        transaction(() => {
          const fields = { from: { _id: from }, subscriptionData: { professionalId: PROFESSIONAL }, type }
          db[table].insert({ _id: 'naming', ...fields, ...nested(path, _id) } as never)
        }),
      )
      transaction(() => db[table].remove('naming'))
      return false
    } catch (error) {
      return (error as Refused).code === 'notFound'
    }
  }
  const places = fileReferences.flatMap(({ table, paths }) => paths.map(path => [table, path] as const))
  expect(places.filter(([table, path]) => !isRefused(table, path, others))).toEqual([])
  expect(places.filter(([table, path]) => isRefused(table, path, own))).toEqual([])
  expect(isRefused('Messages', 'content', others, PROFESSIONAL), 'sent by the owner').toBe(true)
  expect(isRefused('Clients', 'imgId', shared), 'everybody may open profile pictures').toBe(true)
  expect(isRefused('FilesForClients', 'docId', shared), 'a copy of a document').toBe(false)
})

it('sends the voice notes of a bought program to the client when they are due', async () => {
  const { owner, client: buyer } = server
  const note = await file('VoiceNotes', ACCOUNTS.professional)
  const content = { type: 'audio', id: note._id, duration: '00:09' } as const
  const dayTasks = [{ type: 'programMsg', title: 'Bienvenida', time: '12', content } as const]
  const weeks = [{ weekNumber: 1, weekDays: [{ dayNumber: 1, dayTasks }] }]
  const program = { name: 'Con voz', description: '', weeksCounter: 1, program: { weeks } }
  const { _id: programId } = await owner.call('addProgramPrivate', program)
  const automations = [{ type: 'workoutProgram', programId, startDate: 'nextDayP' } as const]
  const addon = { name: 'Con voz', description: '', visibleAllClients: true, automations }
  await owner.call('updateAddonProduct', 'sampleAddon4', addon)
  await buyer.call('createInvoiceAddonIntent', { _id: 'sampleAddon4' }, PROFESSIONAL, await cardOf(buyer))
  expect(await opens(note, ACCOUNTS.client)).toBe(false)
  setNow(new Date(now().getTime() + 2 * 24 * 3_600_000))
  runDueWork()
  expect(db.Messages.findOne({ content: note._id })).toMatchObject({ to: { _id: me }, type: 'audio' })
  expect(await opens(note, ACCOUNTS.client)).toBe(true)
  setNow(null)
})

it('makes the browser ask the server again before it shows a cached private file', async () => {
  const photo = await file('Images')
  const cookie = await readerCookie(ACCOUNTS.client)
  const first = await fetch(linkTo(photo), { headers: { cookie } })
  expect(first.headers.get('cache-control')).toBe('private, no-cache')
  const again = { 'if-none-match': first.headers.get('etag')! }
  expect((await fetch(linkTo(photo), { headers: { cookie, ...again } })).status).toBe(304)
  expect((await fetch(linkTo(photo), { headers: again })).status).toBe(404)
})

it('deletes a file that was replaced or removed, unless another document uses it', async () => {
  const [twice, replaced, exercise] = await Promise.all([
    file('Images'),
    file('Images'),
    storeFile('Images', 'a.txt', Buffer.from('content'), { type: 'exercisePhoto' }),
  ])
  const folder = join(server.dataDir, 'assets/app/uploads/uploadedFiles')
  const isStored = ({ _id }: FileDocument) => existsSync(join(folder, `${_id}-original`))
  const send = (_id: string, photo: FileDocument) =>
    db.Messages.insert({
      _id,
      type: 'photo',
      content: `${photo._id}.txt`,
      createdAt: new Date(),
      from: { _id: PROFESSIONAL },
      to: { _id: me },
    })
  transaction(() => {
    for (const id of ['one', 'other']) send(id, twice)
    send('exercise', exercise)
    db.Clients.change(me, draft => void (draft.imgId = replaced._id))
    // A text message that only contains the id does not use the file.
    db.Messages.insert({ ...db.Messages.findOne('one')!, _id: 'text', type: 'text', content: replaced._id })
  })
  await server.owner.call('removeMessage', 'one')
  transaction(() => {
    db.Messages.remove('exercise')
    db.Clients.change(me, draft => void (draft.imgId = twice._id))
  })
  runDueWork()
  expect([replaced, twice, exercise].map(isStored)).toEqual([false, true, true])
  await server.owner.call('removeMessage', 'other')
  runDueWork()
  expect(isStored(twice)).toBe(true)
  const { logoDefaultId } = settings
  transaction(() => db.Clients.change(me, draft => void (draft.imgId = logoDefaultId)))
  transaction(() => db.Clients.change(me, draft => delete draft.imgId))
  runDueWork()
  expect(isStored(twice)).toBe(false)
  expect(db.Images.findOne(logoDefaultId), 'the default logo is never deleted').toBeDefined()
})
