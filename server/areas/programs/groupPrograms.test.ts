import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { CalEvent } from '@/both/contract/calEvents'
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import type { DayTask, ProgramContent } from '@/both/contract/programs'
import { copy } from '@/both/frozen'
import { programsOf } from '@/both/groupRules'
import { daysAfter } from '@/both/days'
import { changeDay } from '@/both/programWeeks'
import { setNow } from '../../time/clock'
import { CLIENT, clientId } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { atLocal, dayIn } from '../../time/timeZones'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => {
  setNow(null)
  return server.stop()
})

const PROGRAM = 'sampleProgramStrength'
const today = () => dayIn('Europe/Madrid')
const addGroup = async (changes: Partial<CommunityGroup> = {}) => {
  const rule = { tags: 'all', logic: 'or' } as const
  const who = { contentOwner: 'all', clientPublications: 'true' } as const
  const _id = await server.owner.call('addCommunityGroup', {
    name: 'Grupo',
    description: '',
    collaboratorId: [],
    ...rule,
    ...who,
  })
  transaction(() => db.CommunityGroups.change(_id, group => Object.assign(group, changes)))
  return _id
}
const postsOf = (groupId: string) => db.CalEventsCommunity.find({ groupId })
const findPrograms = (groupId: string) => programsOf(db.CommunityGroups.findOne(groupId)!)
const eventsOf = (idClientProgram: string, _id = CLIENT) =>
  db.CalEvents.find({ clientId: _id, idClientProgram, removed: { $ne: true } })

it('posts each day of a program once, and links the post to the events of the members', async () => {
  const { owner, client } = server
  const groupId = await addGroup()
  const given = { programId: PROGRAM, startDate: today(), addToCalendar: true, viewProgram: true }
  await owner.call('addProgramToGroup', { groupId, ...given })
  const [entry] = findPrograms(groupId)
  expect(db.CommunityGroups.findOne(groupId)!.viewPrograms).toBe(true)
  await vi.waitFor(() => expect(eventsOf(entry!.assignmentId!).length).toBeGreaterThan(5))
  // An event has the name of its group even before the task is posted in the group.
  const coming = eventsOf(entry!.assignmentId!).filter(({ type }) => type === 'workout')
  expect(coming.every(({ communityOriginName }) => communityOriginName === 'Grupo')).toBe(true)
  const [post, ...others] = postsOf(groupId)
  expect(others).toEqual([])
  expect(post).toMatchObject({ type: 'workout', day: today(), clientPublications: true })

  const openedPost = { groupId, calEventOrigin: post!._id }
  const event = (await client.call('calEventByClientFromCommunity', openedPost))!
  expect(eventsOf(entry!.assignmentId!).map(({ _id }) => _id)).toContain(event._id)
  expect(db.CalEvents.findOne(event._id)).toMatchObject({
    communityOriginName: 'Grupo',
    clientPublications: true,
  })

  // The member is in a time zone where noon in Madrid is already the next day.
  const travelTo = (zone: string) => client.call('registerActivityInApp', 'x', 'phone', '1', zone, 0)
  await travelTo('Pacific/Auckland')
  setNow(atLocal(daysAfter(today(), 2), 12, 'Europe/Madrid'))
  await vi.waitFor(() => expect(postsOf(groupId)).toHaveLength(2))
  const next = postsOf(groupId)[1]!
  expect(next.day).toBe(today())
  const nextEvent = await client.call('calEventByClientFromCommunity', { groupId, calEventOrigin: next._id })
  expect(eventsOf(entry!.assignmentId!).map(({ _id }) => _id)).toContain(nextEvent?._id)
  await travelTo('Europe/Madrid')
  setNow(null)
})

it('keeps the tasks of a day in the order of their program, in the feed and on the calendar', async () => {
  const { owner, client } = server
  const programId = await owner.call('duplicateProgramWorkout', PROGRAM)
  const midnight = atLocal(today(), 0, 'Europe/Madrid')
  const order = async (titles: string[]) => {
    const { name, description, weeksCounter, program, nextProgram } = db.Programs.findOne(programId)!
    const tasks = titles.map((title): DayTask => ({
      id: title,
      type: 'cardio',
      title,
      activity: 'running',
      cardioText: '',
    }))
    const weeks = changeDay(copy(program!.weeks), 0, () => tasks)
    const start = { name, description, weeksCounter, program, nextProgram } as ProgramContent
    // This call also updates the calendars of the clients who follow the program.
    const content = { ...start, program: { weeks } }
    await owner.call('removeProgramToClient', content, programId, 'me', midnight, 0, start)
  }
  const titles = ['Calentar', 'Zancadas', 'Abdominales', 'Rodar', 'Estirar']
  await order(titles)
  const groupId = await addGroup()
  await owner.call('addProgramToGroup', { groupId, programId, startDate: today(), addToCalendar: true })

  const endFeed = await client.subscribe('allCalEventsCommunity', { groupId, limit: 30 })
  const inFeed = client.documents('CalEventsCommunity') as CommunityPost[]
  expect(inFeed.map(({ cardio }) => cardio!.title).reverse()).toEqual(titles)
  endFeed()
  const { userId } = db.Clients.findOne(CLIENT)!
  const endHome = await client.subscribe('calEvents', userId!, 1, midnight, 100, today())
  const atHome = () => {
    const events = client.documents('CalEvents') as CalEvent[]
    return events.filter(({ programOrigin }) => programOrigin === programId).map(({ title }) => title)
  }
  await vi.waitFor(() => expect(atHome().slice(0, 5)).toEqual(titles))
  await order(titles.toReversed())
  await vi.waitFor(() => expect(atHome().slice(0, 5)).toEqual(titles.toReversed()))
  endHome()
})

it('posts the tasks of days on which the server was stopped', async () => {
  const groupId = await addGroup()
  const start = today()
  await server.owner.call('addProgramToGroup', { groupId, programId: PROGRAM, startDate: start })
  setNow(atLocal(daysAfter(today(), 3), 12, 'Europe/Madrid'))
  const days = () => postsOf(groupId).map(({ day }) => day)
  await vi.waitFor(() => expect(days()).toEqual([start, daysAfter(start, 2)]))
  setNow(null)
})

it('posts nothing twice when a program is removed and added again on the same day', async () => {
  const { owner } = server
  const groupId = await addGroup()
  const given = { groupId, programId: PROGRAM, startDate: today() }
  await owner.call('addProgramToGroup', given)
  await owner.call('removeProgramFromGroup', given)
  await owner.call('addProgramToGroup', given)
  expect(postsOf(groupId)).toHaveLength(1)
})

it('removes coming events and keeps results when a group loses a program', async () => {
  const { owner } = server
  const groupId = await addGroup()
  const start = daysAfter(today(), -7)
  const given = { groupId, programId: PROGRAM, addToCalendar: true }
  await owner.call('addProgramToGroup', { ...given, startDate: start })
  await owner.call('addProgramToGroup', { ...given, startDate: daysAfter(start, 3), addToCalendar: false })
  const id = findPrograms(groupId)[0]!.assignmentId!
  await vi.waitFor(() => expect(eventsOf(id, clientId(3)).length).toBeGreaterThan(5))
  const [done] = eventsOf(id, clientId(3)).filter(({ day }) => day === daysAfter(start, 7))
  transaction(() => db.CalEvents.change(done!._id, event => (event.completed = true)))

  const left = await owner.call('removeProgramFromGroup', { groupId, programId: PROGRAM, startDate: start })
  expect(left).toMatchObject([{ startDate: daysAfter(start, 3) }])
  await vi.waitFor(() => {
    const stays = eventsOf(id, clientId(3)).filter(({ day }) => day! >= today())
    expect(stays.map(({ _id }) => _id)).toEqual([done!._id])
  })
  expect(await owner.call('removeProgramFromGroup', { groupId, programId: PROGRAM })).toBe(false)

  // After the program is added again, its events are back, and none appears twice.
  await owner.call('addProgramToGroup', { ...given, startDate: start })
  const findEvents = () => eventsOf(findPrograms(groupId)[0]!.assignmentId!, clientId(3))
  await vi.waitFor(() => expect(findEvents().filter(({ day }) => day! >= today()).length).toBeGreaterThan(5))
  const tasks = findEvents().map(({ programTask }) => programTask!.id)
  expect([tasks.length, findEvents().some(({ _id }) => _id === done!._id)]).toEqual([
    new Set(tasks).size,
    true,
  ])
})

it('gives the rest of a running program to clients who enter the group, and removes it when they leave', async () => {
  const { owner } = server
  const groupId = await addGroup({ tags: ['sampleTag5'] })
  const startDate = daysAfter(today(), -6)
  await owner.call('addProgramToGroup', { groupId, programId: PROGRAM, startDate, addToCalendar: true })
  const id = findPrograms(groupId)[0]!.assignmentId!
  const daysOf = (_id: string) => eventsOf(id, _id).map(({ day }) => day!)
  const setTags = (_id: string, tags: string[]) =>
    transaction(() => db.Clients.change(_id, client => (client.tags = tags)))
  expect(daysOf(CLIENT)).toEqual([])
  setTags(CLIENT, ['maratón 2027'])
  await vi.waitFor(() => expect(daysOf(CLIENT).length).toBeGreaterThan(5))
  expect(daysOf(CLIENT).every(day => day >= today())).toBe(true)

  // A client who leaves the group keeps only completed and adapted events. After the client has entered again, no event
  // appears twice.
  const before = daysOf(CLIENT)
  const [done, adapted] = eventsOf(id).filter(({ type }) => type === 'workout')
  transaction(() => {
    db.CalEvents.change(done!._id, event => void (event.completed = true))
    db.CalEvents.change(adapted!._id, event => void (event.programTask!.adapted = true))
  })
  setTags(CLIENT, [])
  await vi.waitFor(() => expect(eventsOf(id).map(({ _id }) => _id)).toEqual([done!._id, adapted!._id]))
  setTags(CLIENT, ['maratón 2027'])
  await vi.waitFor(() => expect(daysOf(CLIENT).sort()).toEqual([...before].sort()))
  const { name, tags: start } = db.CommunityGroups.findOne(groupId)!
  const others = { communityGroupId: groupId, communityGroup: { name, tags: 'all' as const } }
  const [other] = db.Clients.find({ tags: [], 'subscriptionData.archived': { $ne: true } })
  expect(daysOf(other!._id)).toEqual([])
  await owner.call('updateCommunityGroup', { ...others, start: { name, tags: start } })
  await vi.waitFor(() => expect(daysOf(other!._id).length).toBeGreaterThan(5))
  expect(daysOf(CLIENT).sort()).toEqual([...before].sort())
  setTags(CLIENT, [])
})

it('ends a program for all members when a collaborator ends it, including clients of colleagues', async () => {
  const { owner, collaborator } = server
  const groupId = await addGroup()
  const programId = 'sampleProgramMember'
  await owner.call('addProgramToGroup', { groupId, programId, startDate: today(), addToCalendar: true })
  const id = findPrograms(groupId)[0]!.assignmentId!
  const holders = () =>
    new Set(
      db.CalEvents.find({ idClientProgram: id, removed: { $ne: true } }).map(({ clientId }) => clientId),
    )
  await vi.waitFor(() => expect(holders().size).toBeGreaterThan(20))
  await collaborator.call('removeProgramFromGroup', { groupId, programId })
  await vi.waitFor(() => expect(holders().size).toBe(0))
})

it('removes the programs of a deleted group from the calendars, and keeps results', async () => {
  const { owner } = server
  const groupId = await addGroup()
  const given = { programId: PROGRAM, addToCalendar: true }
  const starts = [daysAfter(today(), 1), daysAfter(today(), 2)]
  for (const startDate of starts) await owner.call('addProgramToGroup', { groupId, ...given, startDate })
  const ids = findPrograms(groupId).map(({ assignmentId }) => assignmentId!)
  const counts = () => ids.map(id => eventsOf(id, clientId(3)).length)
  await vi.waitFor(() => expect(Math.min(...counts())).toBeGreaterThan(5))
  const [done] = eventsOf(ids[0]!, clientId(3))
  transaction(() => db.CalEvents.change(done!._id, event => (event.completed = true)))

  await owner.call('removeCommunityGroup', groupId)
  await vi.waitFor(() => expect(counts()).toEqual([1, 0]))
})

it('adds a program only to those of the chosen groups that do not have it', async () => {
  const { owner } = server
  const groups = [{ _id: await addGroup() }, { _id: await addGroup() }]
  const given = { programId: PROGRAM, startDate: daysAfter(today(), 3) }
  await owner.call('addProgramToGroup', { ...given, groupId: groups[0]!._id })
  await owner.call('addProgramToGroup', { ...given, groupId: groups })
  expect(groups.map(({ _id }) => findPrograms(_id).length)).toEqual([1, 1])
  expect(await codeOf(owner.call('addProgramToGroup', { ...given, groupId: groups }))).toBe('groupsHaveIt')
})

it('lets members read whole programs only if the group allows it', async () => {
  const { client, owner } = server
  const program = [{ programId: 'sampleProgramYear', startDate: today() }]
  const groupId = await addGroup({ program })
  const read = async (who = client) => {
    const end = await who.subscribe('getProgram', ['sampleProgramYear'])
    const found = who.documents('Programs').some(({ program }) => program)
    end()
    return found
  }
  expect(await read()).toBe(false)
  transaction(() => db.CommunityGroups.change(groupId, group => (group.viewPrograms = true)))
  expect(await read()).toBe(true)
  await owner.call('removeProgram', 'sampleProgramYear')
  expect([await read(), await read(owner)]).toEqual([true, true])
})
