import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { CommunityGroup } from '@/both/contract/community'
import { daysAfter } from '@/both/days'
import { programsOf } from '@/both/groupRules'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { startServer } from '../../main'
import { afterCommit, db, transaction } from '../../store/store'
import { startTeamServer } from '../../testing'
import { now } from '../../time/clock'
import { dayIn } from '../../time/timeZones'
import { schedule } from '../../work/dueWork'

let server: Awaited<ReturnType<typeof startTeamServer>>
let dataCopy: string
beforeAll(async () => {
  server = await startTeamServer()
  dataCopy = mkdtempSync(join(tmpdir(), 'killed-'))
})
afterAll(() => rmSync(dataCopy, { recursive: true }))

const PROGRAM = 'sampleProgramStrength'
const [MEMBER, OTHER] = [clientId(3), clientId(4)]
const today = () => dayIn('Europe/Madrid')
const waitForDueWork = () =>
  vi.waitFor(() =>
    expect(db.DueWork.count({ kind: { $in: ['groupProgram', 'groupMoves', 'groupOpened'] } })).toBe(0),
  )
const setTags = (_id: string, tags: string[]) =>
  transaction(() => db.Clients.change(_id, client => (client.tags = tags)))
const tagOf = (name: string) => db.Tags.findOne({ name, professionalId: PROFESSIONAL })!._id
const addTag = (name: string) =>
  server.owner.call('createNewTag', { _tagName: name, _automations: [], _type: 'client' })
const addGroup = async (tags: string[], logic: 'or' | 'and' = 'or') => {
  for (const name of tags) await addTag(name)
  return server.owner.call('addCommunityGroup', {
    name: 'Grupo',
    description: '',
    collaboratorId: [],
    contentOwner: 'all',
    clientPublications: 'true',
    tags: tags.map(tagOf),
    logic,
  })
}
const entriesOf = (groupId: string) => programsOf(db.CommunityGroups.findOne(groupId) ?? {})
const countWorkouts = (id: string, groupId: string) =>
  db.CalEvents.count({
    clientId: id,
    idClientProgram: { $in: entriesOf(groupId).map(({ assignmentId }) => assignmentId!) },
    type: 'workout',
    removed: { $ne: true },
  })
const give = (groupId: string) =>
  server.owner.call('addProgramToGroup', {
    groupId,
    programId: PROGRAM,
    startDate: daysAfter(today(), 1),
    addToCalendar: true,
  })

it('leaves a group that requires two tags without members when one of the tags is deleted', async () => {
  setTags(MEMBER, ['una', 'otra'])
  setTags(OTHER, ['una'])
  const groupId = await addGroup(['una', 'otra'], 'and')
  await give(groupId)
  await vi.waitFor(() => expect(countWorkouts(MEMBER, groupId)).toBeGreaterThan(5))
  await server.owner.call('deleteClientTags', {
    _tagId: tagOf('otra'),
    _profId: PROFESSIONAL,
    _type: 'client',
  })
  await vi.waitFor(() => expect(countWorkouts(MEMBER, groupId)).toBe(0))
  expect(countWorkouts(OTHER, groupId)).toBe(0)
})

it('does not give a program of a former colleague to a member who gets another tag or enters another group', async () => {
  const [own, ofColleague] = COLLABORATORS.map(
    id =>
      db.Clients.findOne({
        'subscriptionData.collaboratorId': [id],
        'subscriptionData.archived': { $ne: true },
      })!._id,
  ) as [string, string]
  for (const id of [own, ofColleague]) setTags(id, ['yoga'])
  const groupId = await addGroup(['yoga'])
  await server.collaborator.call('addProgramToGroup', {
    groupId,
    programId: PROGRAM,
    startDate: daysAfter(today(), 1),
    addToCalendar: true,
  })
  await vi.waitFor(() => expect(countWorkouts(own, groupId)).toBeGreaterThan(5))
  await waitForDueWork()
  transaction(() =>
    db.Professionals.change(COLLABORATORS[0]!, former => {
      former.subscriptionData = { ...former.subscriptionData, status: 'canceled' }
    }),
  )
  setTags(ofColleague, ['yoga', 'baile'])
  await addGroup(['baile'])
  const { _id, name, tags: start } = db.CommunityGroups.findOne(await addGroup(['surf']))!
  const tags = [...start, tagOf('baile')]
  await server.owner.call('updateCommunityGroup', {
    communityGroupId: _id,
    communityGroup: { name, tags },
    start: { name, tags: start },
  })
  await waitForDueWork()
  expect(countWorkouts(ofColleague, groupId)).toBe(0)

  setTags(ofColleague, [])
  await waitForDueWork()
  setTags(ofColleague, ['yoga'])
  await vi.waitFor(() => expect(countWorkouts(ofColleague, groupId)).toBeGreaterThan(5))
})

it('gives a program to clients who enter by a new rule, even if their tags change at the same time', async () => {
  setTags(OTHER, ['vela'])
  const [groupId] = [await addGroup(['surf de río']), await addTag('vela')]
  await give(groupId)
  await waitForDueWork()
  transaction(() => db.CommunityGroups.change(groupId, group => (group.tags = [tagOf('vela')])))
  setTags(OTHER, ['vela', 'surf de río'])
  await waitForDueWork()
  expect(countWorkouts(OTHER, groupId)).toBeGreaterThan(5)
})

it('continues work that an older version of the server has stored', async () => {
  setTags(OTHER, ['esquí'])
  const groupId = await addGroup(['esquí'])
  await give(groupId)
  await waitForDueWork()
  const group = db.CommunityGroups.findOne(groupId)!
  const { assignmentId } = entriesOf(groupId)[0]!
  const isOfGroup = { clientId: OTHER, idClientProgram: assignmentId }
  transaction(() => {
    db.Programs.change(PROGRAM, program => (program.name = 'Más fuerza'))
    const shared = { programId: PROGRAM, by: PROFESSIONAL }
    const payload = { key: PROGRAM, noteId: 'older', shared, items: [{ clientId: OTHER, assignmentId }] }
    schedule({ kind: 'renewProgram', key: PROGRAM, at: now(), payload })
  })
  const names = () => db.Clients.findOne(OTHER)!.programs!.map(({ name }) => name)
  await vi.waitFor(() => expect(names()).toContain('Más fuerza'))

  transaction(() => {
    db.Clients.change(OTHER, client => (client.programs = []))
    for (const { _id } of db.CalEvents.find(isOfGroup)) db.CalEvents.remove(_id)
    schedule({ kind: 'groupOpened', at: now(), payload: [{ ...group, tags: [] }, group] })
  })
  await vi.waitFor(() => expect(countWorkouts(OTHER, groupId)).toBeGreaterThan(5))
})

it('gives programs in the name of the owner if the trainer who chose them has left the team', async () => {
  const groupId = await addGroup(['corro'])
  await give(groupId)
  transaction(() => {
    db.CommunityGroups.change(groupId, (group: CommunityGroup) => {
      group.program = entriesOf(groupId).map(entry => ({ ...entry, by: COLLABORATORS[1] }))
    })
    db.Professionals.change(COLLABORATORS[1]!, former => {
      former.subscriptionData = { ...former.subscriptionData, status: 'canceled' }
    })
  })
  setTags(OTHER, ['corro'])
  await vi.waitFor(() => expect(countWorkouts(OTHER, groupId)).toBeGreaterThan(5))
  expect(
    db.CalEvents.count({ clientId: OTHER, professionalId: COLLABORATORS[1]!, programOrigin: PROGRAM }),
  ).toBe(0)
})

it('keeps the tasks of a program as long as one of the groups of the client has it', async () => {
  const groups = [await addGroup(['lunes']), await addGroup(['jueves']), await addGroup(['sábado'])]
  setTags(MEMBER, ['lunes', 'jueves', 'sábado'])
  for (const groupId of groups) await give(groupId)
  await waitForDueWork()
  const { assignmentId } = entriesOf(groups[0]!)[0]!
  const workouts = { clientId: MEMBER, type: 'workout', removed: { $ne: true } } as const
  const ids = db.CalEvents.find({ ...workouts, idClientProgram: assignmentId }).map(({ _id }) => _id)
  const coming = () => db.CalEvents.count({ ...workouts, _id: { $in: ids } })
  const holders = () => groups.map(groupId => countWorkouts(MEMBER, groupId))
  expect(holders()).toEqual([ids.length, 0, 0])

  await server.owner.call('removeCommunityGroup', groups[0]!)
  await vi.waitFor(() => expect(holders()).toEqual([0, ids.length, 0]))
  setTags(MEMBER, ['sábado'])
  await vi.waitFor(() => expect(holders()).toEqual([0, 0, ids.length]))
  setTags(MEMBER, ['jueves', 'sábado'])
  await waitForDueWork()
  expect([coming(), holders()]).toEqual([ids.length, [0, 0, ids.length]])
  setTags(MEMBER, [])
  await vi.waitFor(() => expect([coming(), holders()]).toEqual([0, [0, 0, 0]]))
  setTags(MEMBER, ['jueves', 'sábado'])
  await waitForDueWork()
  expect(holders()).toEqual([0, ids.length, 0])
})

it('does not give a program to a client who leaves the group in the meantime', async () => {
  setTags(MEMBER, ['nado'])
  const groupId = await addGroup(['nado'])
  await give(groupId)
  setTags(MEMBER, [])
  await waitForDueWork()
  expect(countWorkouts(MEMBER, groupId)).toBe(0)
})

it('removes coming tasks from a client who leaves a group, even if the server is killed at this moment', async () => {
  setTags(MEMBER, ['remo'])
  const groupId = await addGroup(['remo'])
  await give(groupId)
  await server.owner.call('addCalEventCommunity', { type: 'message', comment: 'Hola', groupId })
  const marks = () => db.Clients.findOne(MEMBER)!.notifications?.groupUnreadMessages ?? []
  await vi.waitFor(() => expect(marks()).toContain(groupId))
  await vi.waitFor(() => expect(countWorkouts(MEMBER, groupId)).toBeGreaterThan(5))

  // Copies the stored data after the next commit, to test later what happens if the server is killed at this moment.
  const stopListening = afterCommit(() => {
    stopListening()
    cpSync(server.dataDir, dataCopy, { recursive: true })
  })
  setTags(MEMBER, [])
  await server.stop()
  const restarted = await startServer({ port: 0, host: '127.0.0.1', dataDir: dataCopy, testMode: true })
  await vi.waitFor(() =>
    expect([countWorkouts(MEMBER, groupId), marks().includes(groupId)]).toEqual([0, false]),
  )
  await restarted.stop()
})
