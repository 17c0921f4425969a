import { expect, test } from 'vitest'
import { NOBODY, type PeopleSelection } from '@/areas/sharing'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Day } from '@/core/helpers/days'
import { affectedClients } from './saving'
import { itemFaults, newValues, storedValues, type ItemValues } from './itemValues'

const of = (...ids: string[]): PeopleSelection => ({
  ...NOBODY,
  people: ids.map(_id => ({ _id, name: _id })),
})
const start: ItemValues = {
  ...newValues('liveSession', 'laura', '2100-03-01' as Day, '09:00'),
  clients: of('anna', 'ben'),
}
const all = { sessionIds: ['session'], ofSeries: 'following' }

const past = { day: '2020-03-01' as Day }

test.each<[change: string, Partial<ItemValues>, expected: object, series?: string, before?: object]>([
  ['nobody, if only the title has changed', { title: 'Yoga' }, { clientsIds: [] }],
  ['clients who were added or removed', { clients: of('ben', 'dora') }, { clientsIds: ['dora', 'anna'] }],
  [
    'all participants, if the time has changed',
    { from: '10:00', until: '11:00' },
    { clientsIds: [], ...all },
  ],
  [
    'all participants, if they are not chosen by name',
    { clients: { ...of('ben'), allBut: true } },
    { clientsIds: [], ...all },
  ],
  ['all participants, if the session moves into the past', past, { clientsIds: ['anna', 'ben'] }, ''],
  ['nobody, if the session was already in the past', { ...past, from: '08:00' }, {}, '', past],
  ['also participants of later dates, if the series moves', past, { clientsIds: ['anna', 'ben'], ...all }],
  [
    'participants of later dates, if a past session moves with its series',
    { ...past, from: '08:00' },
    { clientsIds: [], ...all },
    'series',
    past,
  ],
  ['nobody, if the item is not a session', { type: 'reminder', from: '10:00' }, {}],
])('informs %s', (_change, values, expected, series = 'series', before = {}) =>
  expect(
    affectedClients('session', { edited: { ...start, ...values }, start: { ...start, ...before } }, series),
  ).toEqual(expected),
)

test('asks for a video again if the session was held in person in the meantime', async () => {
  const stored = { title: 'Yoga', date: new Date(), sessionType: 'face2face', source: 'session', joinURL: '' }
  const values = await storedValues('liveSession', stored as LiveSession, false)
  expect(itemFaults({ ...values, sessionType: 'online' }, ['what']).video).toBeTruthy()
})
