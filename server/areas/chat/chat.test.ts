import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import { setNow } from '../../time/clock'
import type { Conversation } from '@/both/contract/chat'
import type { Caller } from '../../rights/caller'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { runDueWork } from '../../work/dueWork'
import { storeFile } from '../../http/files'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { presentClients } from '../sharing/audience'
import { messagesBetween } from './conversations'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const CLIENT = 'chattingClient'
const subscription = () => db.Clients.findOne(CLIENT)!.subscriptionData
const conversation = () => db.Conversations.findOne({ clientId: CLIENT, professionalId: PROFESSIONAL })
const contents = () => db.Messages.find(messagesBetween(PROFESSIONAL, CLIENT)).map(({ content }) => content)
const text = (_content: string, _to = PROFESSIONAL) => ({ _content, _to, _target: 'clients' }) as const

/** Connects the account of the sample client to a new client document, which is removed after each test. */
beforeEach(() =>
  transaction(() => {
    const { userId, ...client } = db.Clients.findOne(clientId(0))!
    const subscriptionData = { professionalId: PROFESSIONAL, collaboratorId: [COLLABORATORS[0]!] }
    db.Clients.change(clientId(0), draft => delete draft.userId)
    db.Clients.insert({ ...client, _id: CLIENT, userId, subscriptionData })
  }),
)
afterEach(() =>
  transaction(() => {
    const { userId } = db.Clients.findOne(CLIENT)!
    db.Clients.remove(CLIENT)
    db.Clients.change(clientId(0), draft => (draft.userId = userId))
    const messages = db.Messages.find({ $or: [{ 'from._id': CLIENT }, { 'to._id': CLIENT }] })
    for (const { _id } of messages) db.Messages.remove(_id)
    for (const { _id } of db.Conversations.find({ clientId: CLIENT })) db.Conversations.remove(_id)
  }),
)

it('creates a conversation, and marks it as unread for the recipient', async () => {
  const { owner, client } = server
  await client.call('addMessage', text('Hola'))
  expect(conversation()).toMatchObject({ clientRead: true, professionalRead: false, lastMessageText: 'Hola' })
  expect(db.Professionals.findOne(PROFESSIONAL)!.notifications!.chat).toBe(true)
  await owner.call('readMessage', CLIENT, PROFESSIONAL)
  expect(conversation()!.professionalRead).toBe(true)
  await owner.call('addMessage', text('Buenas', CLIENT))
  expect(conversation()).toMatchObject({
    clientRead: false,
    lastMessageText: 'Buenas',
    lastMessageFrom: PROFESSIONAL,
  })
  expect(db.Clients.findOne(CLIENT)!.notifications!.chat).toBe(true)
  await owner.call('markUnreadMessage', PROFESSIONAL, CLIENT)
  expect(conversation()!.professionalRead).toBe(false)
})

it('keeps messages unread that arrived while the reply waited on an offline device', async () => {
  const { owner, client } = server
  const send = async (content: string) => {
    await owner.call('addMessage', text(content, CLIENT))
    return db.Messages.findOne({ content, 'to._id': CLIENT })!._id
  }
  const seen = () => db.Messages.find({ 'to._id': CLIENT }).map(message => message.seen)
  const _lastShown = await send('¿Vienes mañana?')
  await send('Entrenamos en el otro gimnasio')
  await client.call('addMessage', { ...text('Antes de todo'), _lastShown: null })
  expect(seen()).toEqual([false, false])
  await client.call('addMessage', { ...text('Sí'), _lastShown })
  expect(seen()).toEqual([true, false])
  expect(conversation()).toMatchObject({ clientRead: false })
  expect(db.Clients.findOne(CLIENT)!.notifications!.chat).toBe(true)
})

it('moves only the unread messages of a client to the next trainer', async () => {
  const { owner, client, collaborator } = server
  const [former, next] = COLLABORATORS as [string, string]
  await client.call('addMessage', text('Leído', former))
  await collaborator.call('readMessage', CLIENT, former)
  await client.call('addMessage', text('Me he lesionado la rodilla', former))
  const between = (memberId: string) => ({
    contents: db.Messages.find(messagesBetween(memberId, CLIENT)).map(({ content }) => content),
    isUnread:
      db.Conversations.findOne({ clientId: CLIENT, professionalId: memberId })?.professionalRead === false,
    last: db.Conversations.findOne({ clientId: CLIENT, professionalId: memberId })?.lastMessageText,
  })
  const handedOver = {
    contents: ['Me he lesionado la rodilla'],
    isUnread: true,
    last: 'Me he lesionado la rodilla',
  }
  transaction(() =>
    db.Clients.change(CLIENT, ({ subscriptionData }) => (subscriptionData.collaboratorId = [next])),
  )
  expect(between(former)).toEqual({ contents: ['Leído'], isUnread: false, last: 'Leído' })
  expect(between(next)).toEqual(handedOver)
  expect(db.Professionals.findOne(next)!.notifications!.chat).toBe(true)
  await owner.call('deassignPt', next, CLIENT)
  expect(between(PROFESSIONAL)).toEqual(handedOver)
})

it('marks the chat as unread for a trainer who gets a client with an unread conversation back', async () => {
  const { client, collaborator } = server
  const [trainer, other] = COLLABORATORS as [string, string]
  const isMarked = () => db.Professionals.findOne(trainer)!.notifications!.chat
  const assignTo = (id: string) =>
    transaction(() => db.Clients.change(CLIENT, draft => (draft.subscriptionData.collaboratorId = [id])))
  await client.call('addMessage', text('Hola', trainer))
  await collaborator.call('readMessage', CLIENT, trainer)
  await collaborator.call('markUnreadMessage', trainer, CLIENT)
  assignTo(other)
  expect(isMarked()).toBe(false)
  assignTo(trainer)
  expect(isMarked()).toBe(true)
})

it('deletes only own messages that were not read, and updates the preview', async () => {
  const { owner, client } = server
  for (const content of ['Primero', 'Segundo']) await owner.call('addMessage', text(content, CLIENT))
  const idOf = (content: string) => db.Messages.findOne({ content, 'to._id': CLIENT })!._id
  await owner.call('removeMessage', idOf('Segundo'))
  expect(conversation()).toMatchObject({ lastMessageText: 'Primero', clientRead: false })
  await client.call('readMessage', PROFESSIONAL, CLIENT)
  expect(await codeOf(owner.call('removeMessage', idOf('Primero')))).toBe('messageSeen')
  await client.call('addMessage', text('Mío'))
  const own = db.Messages.findOne({ content: 'Mío' })!._id
  expect(await codeOf(owner.call('removeMessage', own))).toBe('notFound')
  expect(contents()).toEqual(['Primero', 'Mío'])
})

it('limits the messages that a client can send in a month', async () => {
  const { client } = server
  const setTeamLimit = (limitChat: string, limitNumChat: number) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) => {
        preferences!.chat!.preferencesLimitChat = { limitChat, limitNumChat }
      }),
    )
  setTeamLimit('true', 2)
  await client.call('addMessage', text('Una'))
  expect(subscription().configChat).toEqual({ numLimitChat: 2, msgPendingSend: 1 })
  await client.call('addMessage', text('Dos'))
  expect(await codeOf(client.call('addMessage', text('Tres')))).toBe('noMessagesLeft')
  // The trainer permits one more message this month, and none from the next month on.
  await server.owner.call('updateConfigChatClient', CLIENT, 0, 1)
  await client.call('addMessage', text('Tres'))
  expect(await codeOf(client.call('addMessage', text('Cuatro')))).toBe('noMessagesLeft')
  await server.owner.call('updateConfigChatClient', CLIENT, 2, 0)

  const other = clientId(1)
  transaction(() =>
    db.Clients.change(other, ({ subscriptionData }) => {
      subscriptionData.configChat = { numLimitChat: 10, msgPendingSend: 4 }
    }),
  )
  const nextMonth = new Date()
  nextMonth.setMonth(nextMonth.getMonth() + 1, 2)
  setNow(nextMonth)
  runDueWork()
  const messagesLeft = (id: string) => db.Clients.findOne(id)!.subscriptionData.configChat!.msgPendingSend
  expect([CLIENT, other].map(messagesLeft)).toEqual([2, 10])
  setNow(null)
  setTeamLimit('false', -1)
})

it('refuses messages to other trainers or clients, and files of other users', async () => {
  const { client, collaborator } = server
  const sent = (to: string) => codeOf(client.call('addMessage', text('Hola', to)))
  expect(await sent(COLLABORATORS[0]!)).toBe('done')
  expect(await sent(COLLABORATORS[1]!)).toBe('notAllowed')
  expect(await sent('strangerProfessional')).toBe('personGone')
  expect(await codeOf(collaborator.call('addMessage', text('Hola', 'strangerClient')))).toBe('notFound')
  const { _id } = await storeFile('VoiceNotes', 'note.wav', Buffer.from('…'), {})
  const note = { type: 'audio', id: _id, duration: '00:01' } as const
  expect(
    await codeOf(client.call('addMessage', { _content: note, _to: PROFESSIONAL, _target: 'clients' })),
  ).toBe('notFound')
})

it('sends a message to many only to active clients of the sender, and keeps their messages unread', async () => {
  const { owner, client } = server
  await client.call('addMessage', text('Tengo una duda'))
  const archived = db.Clients.findOne({ 'subscriptionData.archived': true })!._id
  const allClients = [CLIENT, archived, 'strangerClient']
  const sendToAll = () =>
    owner.call('addMessageToMultipleClients', { _content: 'A todos', _target: 'clients', allClients })
  expect(await sendToAll()).toBe(1)
  // A sender who has not received the response sends the message again.
  await sendToAll()
  expect(db.Messages.find({ content: 'A todos' }).map(({ to }) => to._id)).toEqual([CLIENT])
  expect(conversation()!.professionalRead).toBe(false)
  const invited = db.Clients.findOne({ 'subscriptionData.pendingInvitation': true })!._id
  const welcome = { _content: 'Bienvenida', _target: 'clients' as const, allClients: [CLIENT, invited] }
  expect(
    await owner.call('addMessageToMultipleClients', welcome),
    'counts only clients who can read the message',
  ).toBe(1)
  expect(db.Messages.count({ content: 'Bienvenida' })).toBe(2)
  transaction(() =>
    db.Clients.change(invited, client => {
      client.userId = 'withoutPassword'
      client.subscriptionData.pendingInvitation = false
    }),
  )
  expect(
    await owner.call('addMessageToMultipleClients', welcome),
    'does not count clients who have not chosen a password',
  ).toBe(1)

  // The sample client is assigned to a colleague of the owner.
  const chatWithAll = (withAll: 'yes' | 'no') =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) => {
        preferences!.chat = { ...preferences!.chat, withAll }
      }),
    )
  chatWithAll('no')
  const toNobody = { _content: 'A los míos', _target: 'clients', allClients } as const
  expect(await codeOf(owner.call('addMessageToMultipleClients', toNobody))).toBe('nobodyReached')
  // The owner's list of assigned clients also contains this client of a colleague, until the owner has read the
  // client's messages.
  const listed = async () => {
    const end = await owner.subscribe('allConversationsClients', 'assigned', { limit: 5000, search: '' })
    const found = owner.documents('Conversations') as Conversation[]
    end()
    return found.some(({ clientId }) => clientId === CLIENT)
  }
  expect(await listed()).toBe(true)
  await owner.call('readMessage', CLIENT, PROFESSIONAL)
  expect(await listed()).toBe(false)
  chatWithAll('yes')
  expect(db.Messages.count({ content: 'A los míos' })).toBe(0)
})

it('lists one page of clients: unread conversations first, clients without a conversation last', async () => {
  const { owner, client, stranger } = server
  const list = async (scope: 'assigned' | 'all', limit: number, search = '') => {
    const end = await owner.subscribe('allConversationsClients', scope, { limit, search })
    const [conversations, clients] = [owner.documents('Conversations'), owner.documents('Clients')]
    end()
    return [...conversations.map(found => (found as Conversation).clientId), ...clients.map(({ _id }) => _id)]
  }
  await client.call('addMessage', text('Hola'))
  const [first] = await list('all', 3)
  expect(first).toBe(CLIENT)
  expect(owner.counts).toMatchObject({ unread: expect.any(Number), unreadBeyond: 0 })
  expect(await list('all', 3)).toHaveLength(3)
  const everybody = await list('all', 5000)
  expect(everybody).toHaveLength(owner.counts.partners!)
  expect(new Set(everybody).size).toBe(everybody.length)
  // The sample client is assigned to a colleague of the owner.
  expect(await list('assigned', 5000)).not.toContain(CLIENT)
  expect(owner.counts.unreadBeyond).toBeGreaterThan(0)
  const { name } = db.Clients.findOne(CLIENT)!.personalData
  expect(await list('all', 5000, name)).toContain(CLIENT)
  expect(await list('all', 5000, 'nobody of that name')).toEqual([])

  await stranger.subscribe('conversationWith', CLIENT)
  expect([...stranger.documents('Conversations'), ...stranger.documents('Clients')]).toEqual([])
})

it('selects an audience of clients by exceptions, tags or ids', () => {
  const userId = db.Professionals.findOne(PROFESSIONAL)!.userId
  const caller = { userId, role: 'professional', professional: { _id: PROFESSIONAL }, teamId: PROFESSIONAL }
  const meant = (audience: Parameters<typeof presentClients>[1]) =>
    presentClients(caller as unknown as Caller, audience)
  const all = meant({ allBut: [] })
  expect(all.length).toBeGreaterThan(20)
  expect(meant({ allBut: [all[0]!._id] })).toEqual(all.slice(1))
  const [one, other] = all.find(({ tags }) => tags!.length > 1)!.tags!
  const tagged = (tags: string[], andOr: 'and' | 'or') => meant({ tags, andOr })
  expect(tagged([one!, other!], 'or')).toEqual(
    all.filter(({ tags }) => tags?.includes(one!) || tags?.includes(other!)),
  )
  const id = db.Tags.findOne({ name: one, professionalId: PROFESSIONAL })!._id
  expect(tagged([id, other!], 'and')).toEqual(
    all.filter(({ tags }) => tags?.includes(one!) && tags.includes(other!)),
  )

  const { _id: example } = all.find(({ tags }) => tags?.includes(one!))!
  transaction(() => db.Clients.change(example, client => (client.personalData.demo = true)))
  const gets = (audience: Parameters<typeof meant>[0]) => meant(audience).some(({ _id }) => _id === example)
  expect([gets({ allBut: [] }), gets({ tags: [one!], andOr: 'or' }), gets({ clients: [example] })]).toEqual([
    ...[false, false, true],
  ])
  expect(tagged([], 'and')).toEqual([])
})
