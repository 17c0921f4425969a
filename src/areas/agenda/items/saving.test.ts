import { expect, test } from 'vitest'
import { NOBODY, type Choice } from '@/areas/sharing'
import type { Day } from '@/core/helpers/days'
import { clientsToTell } from './saving'
import { newValues, type ItemValues } from './values'

const of = (...ids: string[]): Choice => ({ ...NOBODY, people: ids.map(_id => ({ _id, name: _id })) })
const start: ItemValues = {
  ...newValues('liveSession', 'laura', '2100-03-01' as Day, '09:00'),
  clients: of('anna', 'ben'),
}
const all = { sessionIds: ['session'], ofSeries: 'following' }

test.each<[change: string, Partial<ItemValues>, concerned: object]>([
  ['another title concerns nobody', { title: 'Yoga' }, { clientsIds: [] }],
  ['who has joined and who has left', { clients: of('ben', 'dora') }, { clientsIds: ['dora', 'anna'] }],
  ['another hour concerns all', { from: '10:00', until: '11:00' }, { clientsIds: [], ...all }],
  ['so do clients chosen by a rule', { clients: { ...of('ben'), allBut: true } }, { clientsIds: [], ...all }],
  ['what is over concerns nobody', { day: '2020-03-01' as Day }, {}],
  ['nor does what is no session', { type: 'reminder', from: '10:00' }, {}],
])('%s', (_change, values, concerned) =>
  expect(clientsToTell('session', { edited: { ...start, ...values }, start }, 'series')).toEqual(concerned),
)
