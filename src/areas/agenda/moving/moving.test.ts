import { expect, test } from 'vitest'
import type { AgendaItem } from '@/both/contract/agenda'
import { clientsAffectedBy, type MoveChoice } from './moving'

const HOUR = 3_600_000
const session = { _id: 'session', participants: ['ana'] } as unknown as AgendaItem

test.each<[MoveChoice, hours: number, expected: object]>([
  ['moveSingle', 1, { sessionIds: ['session'] }],
  ['moveSingle', -1, {}],
  ['duplicate', 1, { clientsIds: ['ana'] }],
  ['duplicate', -1, {}],
  ['updateRecurrent', 1, { sessionIds: ['session'], ofSeries: 'following' }],
  ['updateRecurrent', -1, { sessionIds: ['session'], ofSeries: 'following' }],
])('finds the clients affected by %s of a session to %s hours from now', (choice, hours, expected) => {
  const date = new Date(Date.now() + hours * HOUR)
  expect(clientsAffectedBy({ type: 'liveSession', item: session, date }, choice)).toEqual(expected)
})
