// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { AgendaItem } from '@/both/contract/agenda'
import { nextDays, type NextItem } from './nextDays'

const at = (type: NextItem['type'], _id: string, date: string, more: object = {}): NextItem => ({
  type,
  item: { _id, title: _id, duration: 30, date: new Date(date), ...more } as AgendaItem,
})

it('groups coming items of all kinds by local day, and sorts them by time', () => {
  const items = [
    at('liveSession', 'evening', '2027-03-27T18:00'),
    at('liveSession', 'started', '2027-03-27T07:59'),
    at('calEventProf', 'morning', '2027-03-27T09:00'),
    at('reminder', 'whole day', '2027-03-27T00:00', { allDay: true, day: '2027-03-27' }),
    at('privateEvent', 'late', '2027-03-28T23:30'),
    at('reminder', 'yesterday', '2027-03-26T00:00', { allDay: true, day: '2027-03-26' }),
    at('liveSession', 'too far', '2027-04-06T08:01'),
  ]
  const listed = (limit: number) =>
    nextDays(items, new Date('2027-03-27T08:00'), limit).map(({ day, items: found }) => [
      day,
      ...found.map(({ item }) => item._id),
    ])
  expect(listed(20)).toEqual([
    ['2027-03-27', 'whole day', 'morning', 'evening'],
    ['2027-03-28', 'late'],
  ])
  expect(listed(2)).toEqual([['2027-03-27', 'whole day', 'morning']])
})
