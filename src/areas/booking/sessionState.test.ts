import { expect, it } from 'vitest'
import type { LiveSession } from '@/both/contract/liveSessions'
import { mainActionOf, situationOf, type SessionAction } from './sessionState'

const START = new Date('2100-05-04T10:00:00Z')
const after = (minutes: number) => new Date(START.getTime() + minutes * 60_000)
const business = {
  bookingPreferences: {
    limitTimeToSchedule: true,
    minutesLimitSchedule: '60',
    limitTimeToCancel: true,
    minutesLimitCancel: 120,
  },
}
const session: LiveSession = {
  _id: 'session',
  owner: 'trainer',
  title: 'Yoga',
  date: START,
  duration: 45,
  sessionType: 'online',
  joinURL: 'meet.example.com/yoga',
  public: true,
  limit: '2',
  participants: ['other'],
}
const situationAt = (changes: Partial<LiveSession>, minutes: number) =>
  situationOf({ ...session, ...changes }, { clientId: 'me', userId: 'user', business }, after(minutes))

const IN = { participants: ['me'] }
const FULL = { participants: ['other', 'another'] }

it.each<[string, Partial<LiveSession>, number, SessionAction]>([
  ['a session with a free place', {}, -90, 'book'],
  ['a session without a limit', { ...FULL, limit: '' }, -90, 'book'],
  ['a full session', FULL, -90, 'queueUp'],
  [
    'a full session with the client on its waiting list',
    { ...FULL, clientsQueue: ['user'] },
    -90,
    'queueDown',
  ],
  ['a full session that can no longer be booked', FULL, -60, 'book'],
  ['a booked session before its start', IN, -1, 'cancel'],
  ['a booked online session after its start', IN, 0, 'join'],
  ['a booked session in the gym after its start', { ...IN, sessionType: 'face2face' }, 0, 'value'],
  ['a booked session with an unsafe link', { ...IN, joinURL: 'javascript:alert(1)' }, 0, 'value'],
  ['a booked session after its end', IN, 46, 'value'],
  ['a session planned by the trainer', { ...IN, public: false }, -90, 'value'],
  ['a session planned by the trainer shortly before its start', { ...IN, public: false }, -4, 'join'],
])('selects the main action for %s', (_title, changes, minutes, action) => {
  expect(mainActionOf(situationAt(changes, minutes))).toBe(action)
})

it('calculates the last minute for booking and for canceling, and the status at each time', () => {
  expect([-61, -60].map(minutes => situationAt({}, minutes).canBook)).toEqual([true, false])
  expect([-120, -119].map(minutes => situationAt(IN, minutes).canCancel)).toEqual([true, false])
  expect([-6, -5, 0, 45, 46].map(minutes => situationAt({}, minutes).status)).toEqual([
    'FUTURE',
    'ABOUTSTART',
    'CURRENTLY',
    'CURRENTLY',
    'PAST',
  ])
})

it('does not offer free canceling to a client who canceled the same session too late before', () => {
  const own = { clientId: 'me', canceled: false, isFreeToLeave: true }
  const isFree = (changes: object) =>
    situationAt({ ...IN, participantsLog: [{ ...own, ...changes }] }, -30).isFreeToLeave
  expect([isFree({}), isFree({ wasLate: true })]).toEqual([true, false])
})
