import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { BODY_WEIGHT } from '@/both/storedWords'
import { setNow } from '../../time/clock'
import { CLIENT, clientId, PROFESSIONAL } from '../../demo/core'
import { storeFile } from '../../http/files'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const evolution = () => db.Clients.findOne(CLIENT)!.evolution!
const weight = () => evolution().metrics![0]!.current
const weighing = (kilos: string) => ({ metrics: { [BODY_WEIGHT]: kilos } })
const day = (date: string) => new Date(`${date}T00:00Z`)

beforeEach(() =>
  transaction(() => {
    for (const { _id } of db.RecentTasks.find()) db.RecentTasks.remove(_id)
    db.Clients.change(CLIENT, client => {
      const data = [{ t: day('2026-01-01'), y: '80' }]
      client.evolution = { metrics: [{ id: BODY_WEIGHT, unit: 'kg', current: '80', goal: '70', data }] }
    })
  }),
)

it('keeps the value of the latest day as the current one after late entries and deletions', async () => {
  const { client, owner } = server
  const steps: [string, string, current: string][] = [
    ['2026-03-10', '75', '75'],
    ['2026-03-03', '77', '75'],
    ['2026-03-10', '74.5', '74.5'],
    ['2026-03-12', '', '74.5'],
    ['2026-03-12', '64.5', '64.5'],
  ]
  const second = Math.floor(Date.now() / 1000)
  for (const [at, [date, kilos, current]] of steps.entries()) {
    // Each entry is a second later than the previous entry, but has fewer milliseconds.
    setNow(new Date((second + at) * 1000 + 900 - at * 200))
    await client.call('newBodyStats', CLIENT, false, weighing(kilos), day(date))
    expect(weight()).toBe(current)
  }
  setNow(null)
  const days = () => evolution().checks!.map(({ date }) => date.toISOString().slice(0, 10))
  expect(days()).toEqual(['2026-03-12', '2026-03-12', '2026-03-10', '2026-03-10', '2026-03-03'])

  const remove = (value: string) => {
    const { date } = evolution().checks!.find(({ metrics }) => metrics![BODY_WEIGHT] === value)!
    return owner.call('removeCheckForClient', CLIENT, date)
  }
  for (const [value, current] of [
    ['64.5', '74.5'],
    ['77', '74.5'],
    ['74.5', '75'],
    ['75', '80'],
  ] as const) {
    await remove(value)
    expect(weight()).toBe(current)
  }
})

it('stores several records of a day with different dates', async () => {
  const { client } = server
  const add = () => client.call('newBodyStats', CLIENT, null, weighing('75'), day('2026-03-10'))
  await Promise.all(Array.from({ length: 40 }, add))
  expect(new Set(evolution().checks!.map(({ date }) => date.getTime())).size).toBe(40)
})

it('completes a task once, and lists it on the home page of trainers', async () => {
  const { client } = server
  const task = db.CalEvents.findOne({ clientId: CLIENT, type: 'bodyStats', date: { $lt: new Date() } })!
  const before = db.Clients.findOne(CLIENT)!.subscriptionData.compliance!
  await client.call('newBodyStats', CLIENT, task._id, weighing('75'), day('2026-03-10'))
  await client.call('newBodyStats', CLIENT, task._id, weighing('76'), day('2026-03-11'))
  expect(db.CalEvents.findOne(task._id)).toMatchObject({ completed: true, result: weighing('75') })
  expect(db.RecentTasks.find({ clientId: CLIENT }).map(({ calEventId }) => calEventId)).toEqual([
    task._id,
    undefined,
  ])
  const after = db.Clients.findOne(CLIENT)!.subscriptionData.compliance!
  expect(after.month).toBeGreaterThan(before.month!)
  expect(after.lastCalEventCompleted!.getTime()).toBeGreaterThan(Date.now() - 60_000)

  const others = db.CalEvents.findOne({ clientId: clientId(1), completed: false })!
  await client.call('newBodyStats', CLIENT, others._id, weighing('75'), day('2026-03-12'))
  expect(db.CalEvents.findOne(others._id)).toEqual(others)
})

it('stores only photos that the caller has uploaded, and deletes the files with their record', async () => {
  const { client, collaborator } = server
  const picture = async (userId?: string) => {
    const { _id } = await storeFile('Images', 'side.svg', Buffer.from('<svg/>'), {})
    transaction(() => db.Images.change(_id, file => (file.userId = userId)))
    return _id
  }
  const own = await picture(db.Clients.findOne(CLIENT)!.userId)
  const add = (id?: string) =>
    client.call('newPhotosForClient', CLIENT, null, id, null, '', day('2026-03-10'))
  expect(await codeOf(add(await picture('somebody')))).toBe('notFound')
  expect(await codeOf(add())).toBe('noPhoto')
  await add(own)
  const [set] = evolution().photos!
  expect(set).toMatchObject({ front: null, side: own, back: null })

  await collaborator.subscribe('clientBodyPhotos', CLIENT)
  expect(collaborator.documents('Images').map(({ _id }) => _id)).toEqual([own])
  await client.call('removePhotosForClient', CLIENT, set!.date)
  expect([evolution().photos, db.Images.findOne(own)]).toEqual([[], undefined])
})

it('lets trainers add and remove measures and set goals, but not remove the weight', async () => {
  const { owner, client } = server
  const fat = { name: 'Grasa', unit: '%', current: '30', goal: '25' }
  await owner.call('newMetricForClient', CLIENT, fat)
  const added = evolution().metrics![1]!
  expect(added).toMatchObject({ ...fat, data: [{ y: '30' }] })
  await owner.call('updateMetricGoal', CLIENT, '22', added, '25')
  expect(evolution().metrics![1]!.goal).toBe('22')
  expect(await codeOf(owner.call('updateMetricGoal', CLIENT, '24', added, '25'))).toBe('changedMeanwhile')
  expect(await codeOf(client.call('updateMetricGoal', CLIENT, '20', added, '22'))).toBe('notAllowed')
  await owner.call('removeMetricForClient', CLIENT, added.id)
  expect(await codeOf(owner.call('removeMetricForClient', CLIENT, BODY_WEIGHT))).toBe('notAllowed')
  expect(evolution().metrics).toHaveLength(1)
})

it('refuses trainers who do not look after the client', async () => {
  const { stranger, collaborator } = server
  const isOthers = { 'subscriptionData.collaboratorId': [PROFESSIONAL] }
  const { _id } = db.Clients.findOne(isOthers)!
  for (const [caller, id] of [
    [stranger, CLIENT],
    [collaborator, _id],
  ] as const) {
    expect(await codeOf(caller.call('newBodyStats', id, false, weighing('75')))).toBe('notFound')
  }
})
