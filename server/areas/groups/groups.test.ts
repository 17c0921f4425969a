import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { CommunityGroup, CommunityPost, NewPost } from '@/both/contract/community'
import { CLIENT, clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer, type TestClient } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const [MOTHERS, STRENGTH] = ['sampleTag6', 'sampleTag4']
const addGroup = (
  changes: {
    tags?: 'all' | string[]
    logic?: 'or' | 'and'
    contentOwner?: Publishers
    collaboratorId?: string[]
  } = {},
) =>
  server.owner.call('addCommunityGroup', {
    name: 'Grupo',
    description: '',
    collaboratorId: [],
    tags: 'all',
    logic: 'or',
    contentOwner: 'all',
    clientPublications: 'false',
    ...changes,
  })
type Publishers = 'professional' | 'cols' | 'clients' | 'all'
const setTags = (tags: string[], _id = CLIENT) =>
  transaction(() => db.Clients.change(_id, client => (client.tags = tags)))
const write = (who: TestClient, groupId: string, comment = 'Hola') =>
  codeOf(who.call('addCalEventCommunity', { type: 'message', comment, groupId }))
const postsOf = (groupId: string) => db.CalEventsCommunity.find({ groupId })
const marksOf = (id = CLIENT) => db.Clients.findOne(id)!.notifications?.groupUnreadMessages ?? []

it('selects the members of a group by the present tags of the clients', async () => {
  const { client, owner } = server
  const groupId = await addGroup({ tags: [MOTHERS], logic: 'or' })
  const setRule = (rule: Partial<CommunityGroup>) =>
    transaction(() => db.CommunityGroups.change(groupId, group => Object.assign(group, rule)))
  const end = await client.subscribe('communityGroupsToClient')
  const endList = await owner.subscribe('allClientsGroups', { groupId, limit: 5000 })
  const belongs = async () => {
    await Promise.all([client, owner].map(each => codeOf(each.call('getReactionsUsers', 'samplePostCardio'))))
    const isListed = owner.documents('Clients').some(({ _id }) => _id === CLIENT)
    const isShown = client.documents('CommunityGroups').some(({ _id }) => _id === groupId)
    expect(isShown).toBe(isListed)
    return isShown
  }
  const names = ['embarazo y posparto', 'fuerza']
  setTags([])
  expect(await belongs()).toBe(false)
  setTags([names[0]!])
  expect(await belongs()).toBe(true)
  setRule({ tags: [MOTHERS, STRENGTH], tagsLogic: 'and' })
  expect(await belongs()).toBe(false)
  setTags(names)
  expect(await belongs()).toBe(true)
  setRule({ tags: ['fuerza'] })
  expect(await belongs()).toBe(true)
  // A group whose only tag was deleted has no members, even if a client still has the name of this tag.
  setTags(['gone'])
  setRule({ tags: ['gone'], tagsLogic: 'or' })
  expect(await belongs()).toBe(false)
  setRule({ tags: ['gone'], tagsLogic: 'and' })
  expect(await belongs()).toBe(false)
  setRule({ tags: 'all' })
  expect(await belongs()).toBe(true)
  const archive = (archived: boolean) =>
    transaction(() =>
      db.Clients.change(CLIENT, ({ subscriptionData }) => Object.assign(subscriptionData, { archived })),
    )
  archive(true)
  expect(await belongs()).toBe(false)
  archive(false)
  end()
  endList()
})

it('lets only the roles publish that the owner has chosen', async () => {
  const { owner, collaborator, client, stranger, visitor } = server
  const outcome = async (contentOwner: Publishers) => {
    const groupId = await addGroup({ contentOwner })
    const all = [owner, collaborator, client, stranger, visitor]
    return Promise.all(all.map(each => write(each, groupId)))
  }
  const [yes, no, never] = ['done', 'notPublishing', ['notFound', 'notSignedIn']]
  expect(await outcome('professional')).toEqual([yes, no, no, ...never])
  expect(await outcome('cols')).toEqual([yes, yes, no, ...never])
  expect(await outcome('clients')).toEqual([yes, no, yes, ...never])
  expect(await outcome('all')).toEqual([yes, yes, yes, ...never])
})

it('marks a group as unread until the member has read it or has left the group', async () => {
  const { owner, client } = server
  setTags(['fuerza'])
  const groupId = await addGroup({ tags: [STRENGTH] })
  expect(await write(client, groupId)).toBe('done')
  await write(owner, groupId)
  await vi.waitFor(() => expect(marksOf()).toContain(groupId))
  await client.call('updatedGroupUnreadMessages', { clientId: CLIENT, groupId })
  expect(marksOf()).not.toContain(groupId)
  await write(client, groupId)
  const other = db.Clients.findOne({
    tags: 'fuerza',
    _id: { $ne: CLIENT },
    'subscriptionData.archived': { $ne: true },
  })!
  await vi.waitFor(() => expect(marksOf(other._id)).toContain(groupId))
  expect(marksOf()).not.toContain(groupId)
  setTags([], other._id)
  await vi.waitFor(() => expect(marksOf(other._id)).not.toContain(groupId))

  await write(owner, groupId)
  await vi.waitFor(() => expect(marksOf()).toContain(groupId))
  const start = { tags: [STRENGTH] }
  await owner.call('updateCommunityGroup', {
    communityGroupId: groupId,
    communityGroup: { tags: [MOTHERS] },
    start,
  })
  await vi.waitFor(() => expect(marksOf()).not.toContain(groupId))
})

it('returns the newest posts, and only name and photo of other members', async () => {
  const { client } = server
  const groupId = await addGroup()
  const post = { groupId, type: 'message', owner: clientId(4) } as const
  transaction(() => {
    for (let at = 0; at < 40; at++)
      db.CalEventsCommunity.insert({ ...post, _id: `post${at}`, comment: `${at}`, createdAt: new Date(at) })
  })
  const end = await client.subscribe('allCalEventsCommunity', { groupId, limit: 30 })
  const comments = client.documents('CalEventsCommunity').map(found => (found as CommunityPost).comment)
  expect([comments.length, comments[0], comments.at(-1)]).toEqual([30, '39', '10'])
  const fellow = client.documents('Clients').find(({ _id }) => _id === clientId(4))!
  expect(Object.keys(fellow).sort()).toEqual(['_id', 'imgId', 'personalData'])
  expect(Object.keys(fellow.personalData as object).sort()).toEqual(['name', 'surname'])
  end()
})

it('lets the author edit a post, the author and the owner delete it, and all members react', async () => {
  const { owner, collaborator, client } = server
  const groupId = await addGroup()
  await write(client, groupId)
  const [{ _id: id }] = postsOf(groupId) as [CommunityPost]
  const edit = (who: TestClient) =>
    codeOf(
      who.call('updateCalEventCommunity', {
        calEventCommunityId: id,
        comment: 'Otro',
        type: 'message',
        groupId,
      }),
    )
  const remove = (who: TestClient) =>
    codeOf(who.call('removeCalEventCommunity', { _idCalEventCommunity: id, _groupId: groupId }))
  expect([await edit(owner), await edit(collaborator), await edit(client)]).toEqual([
    'notAllowed',
    'notAllowed',
    'done',
  ])
  const react = (who: TestClient, reactionType: 'love' | 'sad') =>
    who.call('addReactionToCalEventCommunity', { calEventCommunityId: id, reactionType })
  await react(client, 'love')
  await react(client, 'sad')
  await react(owner, 'love')
  await react(client, 'love')
  expect(db.CalEventsCommunity.findOne(id)).toMatchObject({
    comment: 'Otro',
    reactions: { love: [PROFESSIONAL], sad: [CLIENT], happy: [] },
  })
  expect(await client.call('getReactionsUsers', id)).toMatchObject({
    love: [{ name: 'Laura Moreno Gil' }],
    sad: [{ name: expect.any(String) }],
    funny: [],
  })
  expect([await remove(collaborator), await remove(owner)]).toEqual(['notAllowed', 'done'])
})

it('stores a voice note with its duration, and deletes its file with the post', async () => {
  const { owner } = server
  const groupId = await addGroup()
  const note = db.VoiceNotes.findOne()!
  const { userId } = db.Professionals.findOne(PROFESSIONAL)!
  const meta = { ...note.meta, duration: '01:15' }
  transaction(() => db.VoiceNotes.insert({ ...note, _id: 'voiceNoteOfTheOwner', userId, versions: {}, meta }))
  await owner.call('addCalEventCommunity', { type: 'audio', comment: 'voiceNoteOfTheOwner', groupId })
  const [post] = postsOf(groupId)
  expect(post).toMatchObject({
    type: 'audio',
    content: 'voiceNoteOfTheOwner',
    duration: '01:15',
    owner: PROFESSIONAL,
  })
  await owner.call('removeCalEventCommunity', { _idCalEventCommunity: post!._id, _groupId: groupId })
  expect(db.VoiceNotes.findOne('voiceNoteOfTheOwner')).toBeUndefined()
})

it('refuses tags, trainers and files of other teams or users', async () => {
  const { owner, collaborator, stranger } = server
  const groupId = await addGroup({ collaboratorId: [COLLABORATORS[0]!] })
  const change = (communityGroup: object, who = owner) =>
    codeOf(who.call('updateCommunityGroup', { communityGroupId: groupId, communityGroup }))
  expect(await change({ name: ' ' })).toBe('noGroupName')
  expect(await change({ tags: ['nobodysTag'] })).toBe('tagDeleted')
  expect(await change({ collaboratorId: ['strangerProfessional'] })).toBe('personGone')
  expect(await change({ name: 'Suyo' }, stranger)).toBe('notFound')
  expect(await change({ name: 'Del equipo', owner: 'strangerProfessional' }, collaborator)).toBe('done')
  expect(db.CommunityGroups.findOne(groupId)).toMatchObject({ name: 'Del equipo', owner: PROFESSIONAL })
  const photo = db.Images.findOne({ 'meta.type': 'imageCommunity' })!
  const post: NewPost = { type: 'image', comment: { type: 'photo', id: `${photo._id}.svg` }, groupId }
  expect(await codeOf(owner.call('addCalEventCommunity', post))).toBe('notFound')
})

it('deletes the posts and unread marks of a deleted group', async () => {
  const { owner, collaborator } = server
  const groupId = await addGroup()
  await write(owner, groupId)
  await vi.waitFor(() => expect(marksOf()).toContain(groupId))
  expect(await codeOf(collaborator.call('removeCommunityGroup', groupId))).toBe('notAllowed')
  await owner.call('removeCommunityGroup', groupId)
  await vi.waitFor(() => {
    expect(postsOf(groupId)).toEqual([])
    expect(db.Clients.find({ 'notifications.groupUnreadMessages': groupId })).toEqual([])
  })
})

it('lets trainers, but not clients, remove the single program of an older group', async () => {
  const { client, collaborator } = server
  const cancel = (who: TestClient, groupId: string) => codeOf(who.call('removeProgramFromGroup', { groupId }))
  expect(await cancel(client, 'sampleGroupPark')).toBe('notAllowed')
  expect(await cancel(collaborator, 'sampleGroupAll')).toBe('notFound')
  expect(await cancel(collaborator, 'sampleGroupPark')).toBe('done')
  expect(db.CommunityGroups.findOne('sampleGroupPark')!.program).toBeUndefined()
})

it('lets the trainers of a group edit it, but not its permissions, its trainers or the clients of colleagues in it', async () => {
  const { owner, collaborator } = server
  const groupId = await addGroup({ tags: [MOTHERS], contentOwner: 'professional' })
  const program = { groupId, programId: 'sampleProgramRunning', startDate: '2027-01-31' }
  const change = (communityGroup: object, who = collaborator) =>
    codeOf(who.askAnything('updateCommunityGroup', [{ communityGroupId: groupId, communityGroup }]))
  const isTheirs = { 'subscriptionData.collaboratorId': COLLABORATORS[0]! }
  const own = db.Clients.find({ ...isTheirs, 'subscriptionData.archived': { $ne: true } })
  const colleagues = db.Clients.findOne({ 'subscriptionData.collaboratorId': [COLLABORATORS[1]!] })!
  for (const { _id } of db.Clients.find({ tags: 'embarazo y posparto' })) setTags([], _id)
  setTags(['embarazo y posparto'], own[0]!._id)
  setTags(['fuerza'], colleagues._id)

  expect(await write(collaborator, groupId)).toBe('notPublishing')
  expect(await codeOf(collaborator.call('addProgramToGroup', program))).toBe('notPublishing')
  const trainers = { collaboratorId: [COLLABORATORS[0]!] }
  for (const changes of [{ name: 'Mío' }, { tags: [MOTHERS, 'sampleTag5'] }, trainers])
    expect([changes, await change(changes)]).toEqual([changes, 'ownerSettles'])
  expect(await change(trainers, owner)).toBe('done')
  const permissions = { contentOwner: 'all', clientPublications: true }
  for (const changes of [{ permissions }, { collaboratorId: [] }])
    expect([changes, await change(changes)]).toEqual([changes, 'ownerSettles'])
  expect(await change({ tags: [MOTHERS, 'sampleTag5'] })).toBe('done')
  expect(await change({ tags: [MOTHERS, STRENGTH] })).toBe('clientsOfOthers')
  expect(await change({ tags: [MOTHERS, STRENGTH] }, owner)).toBe('done')
  expect(await change({ tags: [MOTHERS] })).toBe('clientsOfOthers')
})
