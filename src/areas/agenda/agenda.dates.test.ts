import { expect, it, vi } from 'vitest'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionActivity } from '@/both/contract/agendaItems'
import type { CalEventProf, Reminder } from '@/both/contract/teamItems'
import { startOfDay, type Day } from '@/core/helpers/days'
import { permissions } from '@/core/whoAmI'
import { setLanguage } from '@/i18n'
import { historyDays } from './history/historyDays'
import { choicesOf, formatDuration, oldAndNewTime } from './moving/moveTexts'
import { changeOf } from './moving/moving'
import { monthsOf } from './sessions/sessionsList'
import { titleOfPeriod } from './overview/titles'

const monday = new Date(2024, 0, 8, 10)
const of = { _id: 'item', owner: 'somebody', title: 'Plan' }

it.each([
  ['week', '2026-12-21', '2026-12-28', '21 – 27 Dec 2026', '21 – 27 Dec'],
  ['week', '2024-01-29', '2024-02-05', '29 Jan – 4 Feb 2024', '29 Jan – 4 Feb'],
  ['list', '2024-12-30', '2025-01-06', '30 Dec 2024 – 5 Jan 2025', '30 Dec – 5 Jan'],
  ['day', '2024-02-01', '2024-02-02', 'February 2024', 'February 2024'],
] as const)('formats the title of a %s from %s to %s', (view, first, next, atDesk, onPhone) => {
  setLanguage('en')
  const period = { start: startOfDay(first as Day), end: startOfDay(next as Day) }
  expect([false, true].map(isPhone => titleOfPeriod(period, view, isPhone))).toEqual([atDesk, onPhone])
})

it('converts a drag to a new time, and offers to change the series only for items of a series', () => {
  const session: LiveSession = {
    ...of,
    date: monday,
    duration: 60,
    sessionType: 'online',
    repeatSession: 'series',
  }
  const entry = {
    id: 'item',
    title: 'Plan',
    start: monday,
    item: { eventoID: 'item', eventoType: 'liveSession', owner: '', what: 'Plan', who: '', color: '' },
  } as const
  const [later, end] = [new Date(2024, 0, 8, 12), new Date(2024, 0, 8, 13, 30)]
  const moved = changeOf({ entry, start: later, end, stretched: false }, session)
  expect(moved).toMatchObject({ date: later, duration: 60 })
  expect(oldAndNewTime(moved).map(({ day }) => day)).toEqual(['', ''])
  const choices = () => choicesOf(moved).map(({ value }) => value)
  expect(choices()).toEqual(['moveSingle', 'updateRecurrent'])
  vi.spyOn(permissions, 'value', 'get').mockReturnValue({ accessSessions: true } as typeof permissions.value)
  expect(choices()).toEqual(['moveSingle', 'duplicate', 'updateRecurrent'])

  const stretched = changeOf({ entry, start: monday, end, stretched: true }, session)
  expect(stretched).toMatchObject({ date: monday, duration: 210 })
  expect(choicesOf({ ...stretched, item: { ...session, repeatSession: undefined } })).toHaveLength(1)
  expect(formatDuration(210)).toMatch(/^3h 30 /)

  // The calendar reports 00:00 for a reminder that is dropped on a day. The reminder is stored at noon.
  const reminder: Reminder = {
    ...of,
    date: new Date(2024, 2, 30, 12),
    duration: 0,
    allDay: true,
    professionals: [],
  }
  const wholeDay = {
    ...entry,
    start: reminder.date,
    item: { ...entry.item, eventoType: 'reminder' as const },
  }
  const dropped = changeOf({ entry: wholeDay, start: new Date(2024, 3, 1), end, stretched: false }, reminder)
  expect(dropped.date).toEqual(new Date(2024, 3, 1, 12))
  const meeting: CalEventProf = { ...of, date: monday, duration: -1 }
  expect(choicesOf({ ...dropped, type: 'calEventProf', item: meeting })).toHaveLength(2)
})

it('groups sessions by month and day in the time zone of the user', () => {
  const at = (...date: [number, number, number, number]) =>
    ({ ...of, date: new Date(...date), duration: 60, sessionType: 'online' }) satisfies LiveSession
  const months = monthsOf([at(2025, 1, 11, 0), at(2024, 1, 11, 23), at(2024, 11, 1, 9), at(2024, 1, 11, 0)])
  expect(months.map(({ days }) => days.map(({ day, liveSessions }) => [day, liveSessions.length]))).toEqual([
    [['2024-02-11', 2]],
    [['2024-12-01', 1]],
    [['2025-02-11', 1]],
  ])
})

const WEEK = ['2024-01-07' as Day, '2024-01-11' as Day] as const
it.each([
  ['all days of the chosen period', { since: WEEK[0], until: WEEK[1], isComplete: true }, 5],
  [
    'only days up to the oldest loaded entry, if more can be loaded',
    { since: WEEK[0], until: WEEK[1], isComplete: false },
    4,
  ],
  [
    'a long period without entries as one row',
    { since: '0001-01-01' as Day, until: WEEK[1], isComplete: true },
    5,
  ],
  [
    'the days between the entries, if no period is chosen',
    { since: undefined, until: undefined, isComplete: true },
    3,
  ],
] as const)('the history lists %s', (_, window, count) => {
  const entries = ['2024-01-10T23:30', '2024-01-08T00:10'].map(
    createdAt => ({ createdAt: new Date(createdAt) }) as SessionActivity,
  )
  const days = historyDays(entries, window)
  expect(days).toHaveLength(count)
  expect(days.filter(day => day.entries.length).map(({ day }) => day)).toEqual(['2024-01-10', '2024-01-08'])
  expect(historyDays([], window)).toEqual([])
})
