import { afterAll, beforeAll, expect, it } from 'vitest'
import { COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { startTeamServer, type TestClient } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

it('lists the entries that match the days and the filter, and shows collaborators only their own sessions if the owner wants that', async () => {
  const [DIEGO] = COLLABORATORS as [string]
  const date = new Date('2031-05-05T10:00Z')
  const write = (_id: string, owner: string, createdAt: string, more: object = {}) =>
    db.ActivityHistory.insert({
      _id,
      professionalId: PROFESSIONAL,
      type: 'create',
      doneBy: 'professional',
      ...more,
      liveSession: { _id: 'session', title: 'Yoga', date, owner, sessionType: 'online' },
      createdAt: new Date(createdAt),
    } as never)
  transaction(() => {
    write('early', PROFESSIONAL, '2031-05-01T12:00Z')
    write('booked', PROFESSIONAL, '2031-05-03T12:00Z', {
      type: 'book',
      doneBy: 'client',
      clientId: 'sampleClient01',
    })
    write('of Diego', DIEGO, '2031-05-04T12:00Z')
    write('of others', DIEGO, '2031-05-04T12:00Z', { professionalId: 'stranger' })
  })
  const read = async (who: TestClient, filter?: object, limit = 50) => {
    const days = { _sinceDate: '2031-05-02', _untilDate: '2031-05-04' }
    const end = await who.subscribe('professionalActivityHistory', {
      _limit: limit,
      _filter: filter,
      ...days,
    })
    const ids = who.documents('ActivityHistory').map(({ _id }) => _id)
    end()
    return ids
  }
  const { owner, collaborator } = server
  expect(await read(owner)).toEqual(['of Diego', 'booked'])
  expect(await read(owner, undefined, 1)).toEqual(['of Diego'])
  expect(owner.counts.profActivityHistoryAllCount).toBe(2)
  expect(await read(owner, { clients: ['sampleClient01'] })).toEqual(['booked'])
  expect(await read(owner, { members: [DIEGO], actions: ['create'] })).toEqual(['of Diego'])
  expect(await read(owner, { modes: ['face2face'] })).toEqual([])
  expect(await read(owner, { doneBy: 'professional' })).toEqual(['of Diego'])
  expect(await read(collaborator)).toEqual(['of Diego', 'booked'])
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, ({ preferences }) => (preferences!.colab!.calendarCols = false)),
  )
  expect(await read(collaborator)).toEqual(['of Diego'])
})
