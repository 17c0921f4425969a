import { expect, test } from 'vitest'
import type { AgendaKind } from '@/both/agendaKinds'
import type { LiveSession } from '@/both/contract/liveSessions'
import { tellsClients } from './clientsWithoutMail'

const [later, past] = [new Date('2100-01-01T09:00Z'), new Date('2020-01-01T09:00Z')]
const session = { date: new Date('2099-01-01T09:00Z'), duration: 60, participants: ['ana'] } as LiveSession
const begun = { ...session, date: past }
const empty = { ...session, participants: [] }

test.each<[change: string, expected: boolean, ...Parameters<typeof tellsClients>]>([
  ['deleting a session', true, 'liveSession', session],
  ['deleting a session that has begun', false, 'liveSession', begun],
  ['deleting a session without participants', false, 'liveSession', empty],
  ['another day', true, 'liveSession', session, { ...session, date: later }],
  ['another duration', true, 'liveSession', session, { ...session, duration: 90 }],
  ['the same time', false, 'liveSession', session, { ...session }],
  ['a day in the past', true, 'liveSession', session, begun],
  ['another duration in the past', false, 'liveSession', begun, { ...begun, duration: 90 }],
  ['a series from the past', true, 'liveSession', session, begun, true],
  [
    'another day for a session without participants',
    false,
    'liveSession',
    empty,
    { ...session, date: later },
  ],
  ['another day for its series', true, 'liveSession', empty, { ...session, date: later }, true],
  ['a meeting of the team', false, 'calEventProf' as AgendaKind, session, { ...session, date: later }],
])('says whether clients get a notice: %s', (_change, expected, ...args) =>
  expect(tellsClients(...args)).toBe(expected),
)
