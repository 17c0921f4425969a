import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Reminder } from '@/both/contract/teamItems'
import type { CalEvent } from '@/both/contract/calEvents'
import { CLIENT, clientId, COLLABORATORS, plannedIn, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { startTeamServer } from '../../testing'
import { atLocal, dayIn } from '../../time/timeZones'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

it('shows clients the reminders for them, for all clients except some, and for their tags', async () => {
  const { client } = server
  const me = db.Clients.findOne(clientId(0))!
  const date = new Date('2031-05-05T10:00:00Z')
  const [tag, otherTag] = ['reminded', 'somebody else'].map(name => ({
    _id: `tag ${name}`,
    name,
    professionalId: PROFESSIONAL,
  }))
  const notMine = COLLABORATORS.find(id => !me.subscriptionData.collaboratorId?.includes(id))!
  const reminders: [title: string, Partial<Reminder>][] = [
    ['chosen', { participants: [me._id, clientId(1)], owner: notMine }],
    ['others', { participants: [clientId(1)] }],
    ['all but others', { participants: [clientId(1)], inverseSearch: true }],
    ['all but me', { participants: [me._id], inverseSearch: true }],
    ['all of somebody else', { participants: [], inverseSearch: true, owner: notMine }],
    ['tagged', { clientsTag: [tag!._id] }],
    ['with another tag', { clientsTag: [otherTag!._id] }],
    ['removed', { participants: [me._id], removed: true }],
    ['of another team', { participants: [me._id], owner: 'strangerProfessional' }],
    ['over', { participants: [me._id], date: new Date('2031-05-04T10:00:00Z') }],
  ]
  transaction(() => {
    for (const each of [tag!, otherTag!]) db.Tags.insert(each as never)
    db.Clients.change(me._id, draft => (draft.tags = [...(draft.tags ?? []), 'reminded']))
    const common = { owner: PROFESSIONAL, professionals: [PROFESSIONAL], date, duration: 0 }
    for (const [title, more] of reminders) db.Reminders.insert({ ...common, title, ...more })
  })
  await client.subscribe('clientReminders', new Date('2031-05-05T00:00:00Z'), 50)
  const shown = client.documents('Reminders') as Reminder[]
  expect(shown.map(({ title }) => title).sort()).toEqual(['all but others', 'chosen', 'tagged'])
  expect(shown[0], 'hides the other participants').not.toHaveProperty('participants')
})

it('returns the events nearest to today, in the future or in the past', async () => {
  const { client } = server
  const userId = db.Clients.findOne(clientId(0))!.userId!
  const today = dayIn('Europe/Madrid')
  const midnight = atLocal(today, 0, 'Europe/Madrid')
  for (const direction of [1, -1] as const) {
    const other = await server.connectAs('client@example.com')
    await other.subscribe('calEvents', userId, direction, midnight, 5)
    const events = other.documents('CalEvents') as CalEvent[]
    const dates = events.map(({ date }) => date.getTime())
    expect(dates).toHaveLength(5)
    const isToCome = ({ day, date }: CalEvent) => (day ? day >= today : date >= midnight)
    expect(events.every(event => isToCome(event) === (direction === 1))).toBe(true)
    expect(dates).toEqual(dates.toSorted((one, next) => direction * (one - next)))
  }
  await client.subscribe('calEvents', 'somebody else', 1, midnight, 5)
  expect(client.documents('CalEvents')).toEqual([])
})

it('marks the calendar when the team plans a task that the client sees, until the client has seen it', async () => {
  const { owner, client } = server
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, ({ preferences }) =>
      Object.assign(preferences!, { notifyCalEvent: false, programVisibleDays: 5 }),
    ),
  )
  const isMarked = () => !!db.Clients.findOne(CLIENT)!.notifications?.task
  const task = { clientId: CLIENT, type: 'bodyStats', title: 'Medir la cintura' } as const
  const plan = (...days: number[]) => owner.call('addEventsOnDays', [task], days.map(plannedIn))
  await client.call('clearTaskMark')
  await plan(-1, 20)
  await client.call('addEventToClient', { ...task, type: 'registerActivity', ...plannedIn(0) })
  expect(isMarked(), 'past and hidden days, and own activities').toBe(false)
  await plan(20, 4)
  expect(isMarked()).toBe(true)
  await client.call('clearTaskMark')
  expect(isMarked()).toBe(false)
})
