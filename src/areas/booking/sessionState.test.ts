import { expect, it } from 'vitest'
import type { LiveSession } from '@/both/contract/liveSessions'
import { mainActionOf, situationOf, type Deed } from './sessionState'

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
const seen = (changes: Partial<LiveSession>, minutes: number) =>
  situationOf({ ...session, ...changes }, { clientId: 'me', userId: 'user', business }, after(minutes))

const IN = { participants: ['me'] }
const FULL = { participants: ['other', 'another'] }

it.each<[string, Partial<LiveSession>, number, Deed]>([
  ['a place is left', {}, -90, 'book'],
  ['nothing limits the places', { ...FULL, limit: '' }, -90, 'book'],
  ['it is full', FULL, -90, 'queueUp'],
  ['the client waits already', { ...FULL, clientsQueue: ['user'] }, -90, 'queueDown'],
  ['waiting is of no use any more', FULL, -60, 'book'],
  ['the client has a place', IN, -1, 'cancel'],
  ['it has begun online', IN, 0, 'join'],
  ['it has begun elsewhere', { ...IN, sessionType: 'face2face' }, 0, 'value'],
  ['its address is none of the web', { ...IN, joinURL: 'javascript:alert(1)' }, 0, 'value'],
  ['it is over', IN, 46, 'value'],
  ['the trainer has planned it', { ...IN, public: false }, -90, 'value'],
  ['one that the trainer has planned is about to begin', { ...IN, public: false }, -4, 'join'],
])('offers the right thing when %s', (_when, changes, minutes, deed) => {
  expect(mainActionOf(seen(changes, minutes))).toBe(deed)
})

it('knows the last moments for booking and for cancelling', () => {
  expect([-61, -60].map(minutes => seen({}, minutes).canBook)).toEqual([true, false])
  expect([-120, -119].map(minutes => seen(IN, minutes).canCancel)).toEqual([true, false])
  expect([-6, -5, 0, 45, 46].map(minutes => seen({}, minutes).status)).toEqual([
    'FUTURE',
    'ABOUTSTART',
    'CURRENTLY',
    'CURRENTLY',
    'PAST',
  ])
})

it('promises no session back to whoever has given the place up too late before', () => {
  const own = { clientId: 'me', canceled: false, isFreeToLeave: true }
  const isFree = (changes: object) =>
    seen({ ...IN, participantsLog: [{ ...own, ...changes }] }, -30).isFreeToLeave
  expect([isFree({}), isFree({ wasLate: true })]).toEqual([true, false])
})
