import { expect, test, vi } from 'vitest'
import type { LiveSession } from '@/both/contract/liveSessions'
import { saveChange, type MoveChoice } from './moving'

vi.mock(import('@/core/connection'), async load => ({ ...(await load()), callQuietly: vi.fn() }))

const [past, future] = [new Date('2020-01-01T09:00Z'), new Date('2099-01-01T09:00Z')]

test.each<[change: string, from: Date, MoveChoice, expected: string[]]>([
  ['a session that was moved into the past', future, 'moveSingle', ['ana']],
  ['a session that was already in the past', past, 'moveSingle', []],
  ['a copy', future, 'duplicate', []],
])('names the clients who are affected by %s', async (_change, from, choice, clientsIds) => {
  const item = { _id: 'session', date: from, duration: 60, participants: ['ana'] } as LiveSession
  const change = { type: 'liveSession', item, date: past, duration: 60, stretched: false } as const
  expect(await saveChange(change, choice)).toEqual({ sessionIds: ['session'], clientsIds })
})
