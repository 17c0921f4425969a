import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { COLLABORATORS, daysFromNow, plannedIn, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

type Subscription = Partial<Client['subscriptionData']>
const people = ['one', 'two', 'three', 'archived', 'example'] as const
const write = (subscriptions: Subscription[]) =>
  transaction(() => {
    for (const { _id } of db.Clients.find()) db.Clients.remove(_id)
    subscriptions.forEach((subscription, at) =>
      db.Clients.insert({
        _id: people[at],
        personalData: { name: people[at]!, services: ['Entrenamiento'], demo: people[at] === 'example' },
        subscriptionData: { professionalId: PROFESSIONAL, ...subscription },
      }),
    )
  })

it('lists the clients who need attention, separately for each reason', async () => {
  const { owner } = server
  write([
    { compliance: { week: 50 }, current_period_end: daysFromNow(-7), canceled_at: daysFromNow(-30) },
    { compliance: { week: 10 }, current_period_end: daysFromNow(-9) },
    { compliance: { week: 51 }, current_period_end: daysFromNow(1) },
    {
      compliance: { week: 0 },
      current_period_end: daysFromNow(-2),
      canceled_at: daysFromNow(-2),
      archived: true,
    },
    { compliance: { week: 0 } },
  ])
  const idsOf = async (...args: ['behind' | 'ended' | 'canceled', number, (1 | -1)?]) => {
    const end = await owner.subscribe('allClientsToDashboardPT', ...args)
    const ids = owner.documents('Clients').map(({ _id }) => _id)
    end()
    return ids
  }
  expect(await idsOf('behind', 20)).toEqual(['one', 'two'])
  expect(await idsOf('ended', 20)).toEqual(['archived', 'one'])
  expect(await idsOf('canceled', 20)).toEqual(['one'])
})

it('finds clients for whom nothing is planned in a service from today on', async () => {
  write([{}, { collaboratorId: [COLLABORATORS[0]!] }, {}, { archived: true }, {}])
  const task = { type: 'workout', title: 'Fuerza', completed: false, removed: false } as const
  transaction(() => {
    db.CalEvents.insert({ ...task, clientId: 'one', ...plannedIn(0) } as never)
    db.CalEvents.insert({ ...task, clientId: 'two', ...plannedIn(-1) } as never)
    db.CalEvents.insert({ ...task, clientId: 'three', ...plannedIn(0), completed: true } as never)
  })
  const found = await server.owner.call('getClientsWithoutPlanification')
  expect(found.map(({ _id, noTasks }) => [_id, ...noTasks])).toEqual([
    ['three', 'Entrenamiento'],
    ['two', 'Entrenamiento'],
  ])
  const assigned = await server.collaborator.call('getClientsWithoutPlanification')
  expect(assigned.map(({ _id }) => _id)).toEqual(['two'])

  const { owner } = server
  const end = await owner.subscribe('noTasksOfClients', ['three', 'two'])
  const noTasks = () => owner.documents('Clients').map(client => client.noTasks)
  expect(noTasks()).toEqual([['Entrenamiento'], ['Entrenamiento']])
  transaction(() => db.CalEvents.insert({ ...task, clientId: 'three', ...plannedIn(1) } as never))
  await vi.waitFor(() => expect(noTasks()).toEqual([['Entrenamiento'], []]))
  end()
})
