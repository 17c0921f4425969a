import { afterAll, beforeAll, expect, it } from 'vitest'
import { COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const [DIEGO] = COLLABORATORS as [string]

it('lets somebody go who looks after nobody, and keeps for the team what that person has made', async () => {
  const { owner, collaborator, stranger } = server
  expect(await codeOf(stranger.call('deleteCollaborator', DIEGO))).toBe('notFound')
  expect(await codeOf(owner.call('deleteCollaborator', PROFESSIONAL))).toBe('notAllowed')
  expect(await codeOf(owner.call('deleteCollaborator', DIEGO))).toBe('hasClients')

  const looksAfter = { 'subscriptionData.collaboratorId': DIEGO }
  const sessions = db.LiveSessions.find({ owner: DIEGO }).map(({ _id }) => _id)
  const workout = { ...db.Workouts.findOne({ team: PROFESSIONAL })!, _id: 'by Diego', owner: DIEGO }
  transaction(() => {
    db.Workouts.insert(workout)
    const [archived, ...others] = db.Clients.find(looksAfter)
    db.Clients.change(archived!._id, ({ subscriptionData }) => (subscriptionData.archived = true))
    for (const { _id } of others)
      db.Clients.change(_id, ({ subscriptionData }) => (subscriptionData.collaboratorId = [PROFESSIONAL]))
  })
  await owner.call('deleteCollaborator', DIEGO)

  expect(await collaborator.closed, 'signed out').toBe(4401)
  expect(sessions.length).toBeGreaterThan(0)
  expect(sessions.every(id => db.LiveSessions.findOne(id)!.owner === PROFESSIONAL)).toBe(true)
  expect(db.Workouts.findOne('by Diego')!.owner).toBe(PROFESSIONAL)
  expect(db.Clients.count(looksAfter)).toBe(0)
  const team = await owner.call('allCollaborators', { profId: PROFESSIONAL })
  expect(team.map(({ _id }) => _id)).toEqual(COLLABORATORS.slice(1))
})
