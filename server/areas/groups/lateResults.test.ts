import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { NewCalEvent } from '@/both/contract/calEvents'
import type { WorkoutItem } from '@/both/contract/workouts'
import { copy } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { CLIENT, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { startTeamServer } from '../../testing'
import { dayIn } from '../../time/timeZones'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const today = () => dayIn('Europe/Madrid')
const waitForDueWork = () =>
  vi.waitFor(() => {
    const kinds = ['groupMoves', 'planPost', 'unplanPost', 'groupPosts', 'groupProgram', 'groupProgramEnd']
    expect(db.DueWork.count({ kind: { $in: [...kinds, 'linkPost'] } })).toBe(0)
  })
const setTags = async (tags: string[]) => {
  transaction(() => db.Clients.change(CLIENT, client => (client.tags = tags)))
  await waitForDueWork()
}
/** Adds a group for the clients with a new tag. The tag has the same name as the group. */
const addGroup = async (name: string) => {
  await server.owner.call('createNewTag', { _tagName: name, _automations: [], _type: 'client' })
  const tag = db.Tags.findOne({ name, professionalId: PROFESSIONAL })!._id
  const who = { contentOwner: 'all', clientPublications: 'true', logic: 'or' } as const
  return server.owner.call('addCommunityGroup', {
    name,
    description: '',
    collaboratorId: [],
    tags: [tag],
    ...who,
  })
}
const share = async (groupId: string, addToCalendar: boolean) => {
  const calEvent = { _id: 'sampleWorkoutLegs', ...(addToCalendar && { day: today() }) }
  const shared = { type: 'workout', comment: '', workoutOnly: true } as const
  await server.owner.call('addCalEventCommunity', { ...shared, groupId, addToCalendar, calEvent })
  await waitForDueWork()
  return db.CalEventsCommunity.findOne({ groupId })!
}
const eventsOf = (calEventCommunityOrigin: string) =>
  db.CalEvents.find({ clientId: CLIENT, calEventCommunityOrigin, removed: { $ne: true } })

const sets = [{ reps: '8', weight: '22.5' }]
const train = (eventId: string, shareWithGroup?: boolean, groupId?: string) => {
  const { exercises } = db.CalEvents.findOne(eventId)!.workout!
  const done = copy(exercises).map((item): WorkoutItem =>
    item.type === 'simple' ? { ...item, status: 'completed', result: { sets } } : item,
  )
  const result = { comments: '', time: { hours: '0', minutes: '40', seconds: '0' } }
  const start = { exercises: [], resultGeneral: {}, images: [], groupId }
  return server.client.call('setWorkoutResults', eventId, done, result, [], shareWithGroup, undefined, start)
}

/** Adds the event like a phone that was offline and only knows the id of the post. */
const addLateEvent = (calEventCommunityOrigin: string, content: Partial<NewCalEvent> = {}) => {
  const event = { clientId: CLIENT, type: 'workout', title: 'Pierna A', date: new Date() }
  const args = [{ ...event, ...content, calEventCommunityOrigin }]
  return server.client.askAnything('addEventToClient', args, randomId(), true) as Promise<string>
}

it.each(['before', 'after'])(
  'does not ask a member again for a completed workout: result sent %s the client got the removed tag back',
  async arrival => {
    const tag = `corre ${arrival}`
    const groupId = await addGroup(tag)
    await setTags([tag])
    const { _id } = await share(groupId, true)
    const [trained] = eventsOf(_id)
    await setTags([])
    expect(eventsOf(_id)).toEqual([])
    if (arrival === 'before') await train(await addLateEvent(_id))
    await setTags([tag])
    if (arrival === 'after') await train(trained!._id)
    expect(eventsOf(_id)).toMatchObject([{ _id: trained!._id, completed: true }])
  },
)

it('keeps an adapted event when the client loses the tag or the post is deleted', async () => {
  const groupId = await addGroup('salta')
  await setTags(['salta'])
  const post = await share(groupId, true)
  const [event] = eventsOf(post._id)
  const workout = { ...event!.workout!, description: 'Sin saltos' }
  await server.owner.call('updateEventToClient', { ...event!, workout }, event!._id, event!)
  const expectUnchanged = () => expect(eventsOf(post._id)).toMatchObject([{ _id: event!._id, workout }])
  for (const tags of [[], ['salta']]) {
    await setTags(tags)
    expectUnchanged()
  }
  await server.owner.call('removeCalEventCommunity', { _idCalEventCommunity: post._id, _groupId: groupId })
  await waitForDueWork()
  expectUnchanged()
})

it.each([
  [
    'post',
    ({ _id, groupId }: { _id: string; groupId: string }) =>
      server.owner.call('removeCalEventCommunity', { _idCalEventCommunity: _id, _groupId: groupId }),
  ],
  ['group', ({ groupId }: { groupId: string }) => server.owner.call('removeCommunityGroup', groupId)],
  ['membership', () => setTags([])],
])('accepts a result that is sent after the end of the %s, and shows it to no group', async (gone, end) => {
  const groupId = await addGroup(gone)
  await setTags([gone])
  const post = await share(groupId, false)
  const { name, exercises } = post.workout!
  await end(post)
  const take = () => addLateEvent(post._id, { title: name, workout: { name, exercises } })
  const id = await take()
  await train(id)
  expect(await take()).toBe(id)
  const stored = db.CalEvents.findOne(id)!
  expect(stored).toMatchObject({ completed: true, title: name, clientId: CLIENT })
  expect(stored.calEventCommunityGroup).toBeUndefined()
  expect(stored.workout!.exercises.filter(item => item.type === 'simple' && item.result)).toHaveLength(2)
})

it('shows a result only to the group with which it was shared, even if another group has the same program', async () => {
  const tags = ['lunes', 'jueves']
  const groups = [await addGroup(tags[0]!), await addGroup(tags[1]!)]
  await setTags(tags)
  const given = { programId: 'sampleProgramStrength', startDate: today(), addToCalendar: true }
  for (const groupId of groups) await server.owner.call('addProgramToGroup', { ...given, groupId })
  await waitForDueWork()
  const [first, second] = groups.map(groupId => db.CalEventsCommunity.findOne({ groupId, type: 'workout' })!)
  const openPost = ({ _id, groupId }: typeof first & object) =>
    server.client.call('calEventByClientFromCommunity', { groupId, calEventOrigin: _id })
  const { _id } = (await openPost(first!))!
  // Before completing the workout, the client also opens it in the other group.
  await openPost(second!)
  await train(_id, true, groups[0])
  expect(db.CalEvents.findOne(_id)).toMatchObject({ completed: true, shareWithGroup: false })

  await openPost(first!)
  await train(_id, true, db.CalEvents.findOne(_id)!.calEventCommunityGroup)
  const shownIn = async (calEventsCommunityId: string) => {
    const asked = { calEventsCommunityId, type: 'workout' } as const
    const { allCalEvents } = await server.client.call('getResultsCommunityGroupEvent', asked)
    return allCalEvents.length
  }
  const shown = () => Promise.all([shownIn(first!._id), shownIn(second!._id)])
  const before = await shown()
  expect(before.toSorted()).toEqual([0, 1])
  for (const post of [first!, second!]) expect(await openPost(post)).toMatchObject({ _id, completed: true })
  expect(await shown()).toEqual(before)
})
