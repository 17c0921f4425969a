import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { startTeamServer, type TestClient } from '../../testing'
import { dayIn } from '../../time/timeZones'

/**
 * Clients who have paid and wait for their service. Each test case takes the last client of this list. So client 0 is
 * left for the last test case, a post in a group.
 */
const waiting = [0, 21, 22, 23, 24].map(clientId)
const someWaiting = () => waiting.pop()!

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => {
  server = await startTeamServer()
  const carers = [PROFESSIONAL, COLLABORATORS[0]!]
  const waits = { collaboratorId: carers, status: 'active', planActive: false } as const
  transaction(() => {
    for (const id of waiting)
      db.Clients.change(id, ({ subscriptionData }) => Object.assign(subscriptionData, waits))
  })
  // These clients may have entered groups: waits until the tasks of these groups are on the calendars.
  await vi.waitFor(() => expect(db.DueWork.count({ kind: 'groupMoves' })).toBe(0))
})
afterAll(() => server.stop())

const run = (clientId: string, completed = false) => {
  const date = new Date()
  const event = {
    clientId,
    professionalId: PROFESSIONAL,
    type: 'cardio',
    title: 'Correr',
    completed,
  } as const
  return { ...event, day: dayIn('Europe/Madrid', date), date }
}
const isAsked = (page: TestClient, id: string) => page.documents('Clients').some(({ _id }) => _id === id)

it('does not ask the owner when a colleague has planned something, nor after the service has started', async () => {
  const { owner, collaborator } = server
  const id = someWaiting()
  const end = await owner.subscribe('servicesToBegin')
  await collaborator.call('addEventToClient', run(id))
  expect(isAsked(owner, id)).toBe(false)
  await owner.call('addEventToClient', run(id))
  expect(isAsked(owner, id)).toBe(true)
  await owner.call('stripeInitiateService', id, null)
  expect(isAsked(owner, id)).toBe(false)
  end()
})

it.each<[string, (owner: TestClient, id: string) => Promise<unknown>]>([
  ['an activity', (owner, id) => owner.call('addEventToClient', run(id))],
  [
    'a document for many',
    (owner, id) =>
      owner.call('assignMassiveEvents', {
        typeEvent: 'documento',
        event: { _id: db.FilesForClients.findOne({ team: PROFESSIONAL })!._id },
        selectedClients: [id],
        allClientsCheck: false,
        filterTags: [],
        assignAndOr: 'or',
      }),
  ],
  [
    'a tag with an automation',
    async (owner, id) => {
      const _automations = [{ id: 'a', type: 'autoForm' as const, formId: ['sampleFormHabits'] }]
      await owner.call('createNewTag', { _tagName: 'hábitos', _type: 'client', _automations })
      await owner.call('addMultiTagsClient', {
        _inputTags: ['hábitos'],
        _clientList: [id],
        overWriteTags: false,
        _allClients: false,
        forAutomation: false,
        _findFilters: {},
      })
    },
  ],
  // This must be the last test case, because all the other clients are in the group, too.
  [
    'a workout for a group',
    owner =>
      owner.call('addCalEventCommunity', {
        type: 'workout',
        groupId: 'sampleGroupAll',
        comment: '',
        workoutOnly: true,
        addToCalendar: true,
        calEvent: {
          _id: db.Workouts.findOne({ owner: PROFESSIONAL })!._id,
          day: dayIn('Europe/Madrid', new Date()),
        },
      }),
  ],
])('asks only on the page where the owner has added %s for a waiting client', async (_name, plan) => {
  const id = someWaiting()
  const [page, other] = [server.owner, await server.connectAs('professional@example.com')]
  const ends = await Promise.all([page.subscribe('servicesToBegin'), other.subscribe('servicesToBegin')])
  await plan(page, id)
  await vi.waitFor(() => expect(isAsked(page, id)).toBe(true))
  expect(isAsked(other, id)).toBe(false)
  await page.call('leaveServicesWaiting', [id])
  await other.call('addEventToClient', run(id))
  expect([isAsked(page, id), isAsked(other, id)]).toEqual([false, false])
  for (const end of ends) end()
})
