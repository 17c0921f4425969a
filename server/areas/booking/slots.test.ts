import { expect, it } from 'vitest'
import type { Appointment } from '@/both/contract/appointments'
import { freeSlots } from './slots'

const minutes = (number: number) => ({ number, prev: 'minutes' as const, type: 'preset' as const })
const hours = (...slots: [string, string][]) =>
  Array.from({ length: 7 }, (_, position) => ({
    position,
    selected: true,
    slots: slots.map(([start, end]) => ({ start, end })),
  }))
const offer: Appointment = {
  _id: 'offer',
  owner: 'trainer',
  title: 'Valoración',
  sessionType: 'face2face',
  tags: 'public',
  active: true,
  createdAt: new Date(),
  date: {
    type: 'datesInterval',
    dates: { startDate: new Date('2027-03-01T12:00Z'), endDate: new Date('2027-11-30T12:00Z') },
  },
  duration: minutes(60),
  slots: hours(['09:00', '12:00']),
}
const at = { day: '2027-03-10', zone: 'Europe/Madrid', busy: [], business: {}, now: new Date('2027-01-01') }
const shown = (changes: Partial<Appointment> = {}, when: Partial<Parameters<typeof freeSlots>[1]> = {}) =>
  freeSlots({ ...offer, ...changes }, { ...at, ...when }).map(({ start }) =>
    new Date(start).toISOString().slice(11, 16),
  )
const busy = (start: string, end: string) => [{ start: Date.parse(start), end: Date.parse(end) }]

it('divides the hours of a day by the duration of an appointment and the free time around it', () => {
  expect(shown()).toEqual(['08:00', '09:00', '10:00'])
  expect(shown({ duration: minutes(90) })).toEqual(['08:00', '09:30'])
  expect(shown({ durationBefore: minutes(15), durationAfter: minutes(15) })).toEqual(['08:00', '09:30'])
  expect(shown({ slots: hours(['22:30', '24:00']) })).toEqual(['21:30'])
  expect(shown({ slots: hours().map(day => ({ ...day, selected: false })) })).toEqual([])
})

it('leaves out hours that are taken, past, closed for booking or outside the period of the offer', () => {
  const meeting = busy('2027-03-10T09:00Z', '2027-03-10T09:30Z')
  expect(shown({}, { busy: meeting })).toEqual(['08:00', '10:00'])
  expect(shown({ durationBefore: minutes(45) }, { busy: meeting })).toEqual(['08:00'])
  const now = new Date('2027-03-10T08:30Z')
  expect(shown({}, { now })).toEqual(['09:00', '10:00'])
  const business = { bookingPreferences: { limitTimeToSchedule: true, minutesLimitSchedule: 60 } }
  expect(shown({}, { now, business })).toEqual(['10:00'])
  expect(shown({}, { day: '2027-02-28' })).toEqual([])
  expect(shown({}, { day: '2027-12-01' })).toEqual([])
  expect(shown({ active: false })).toEqual([])
})

it('keeps the local hours when the clocks change', () => {
  expect(shown({}, { day: '2027-03-27' })).toEqual(['08:00', '09:00', '10:00'])
  expect(shown({}, { day: '2027-03-28' })).toEqual(['07:00', '08:00', '09:00'])
  // When the clocks change, there are only two hours between 01:00 and 04:00 in spring, but four in autumn.
  const atNight = { slots: hours(['01:00', '04:00']) }
  expect(shown(atNight, { day: '2027-03-28' })).toHaveLength(2)
  expect(shown(atNight, { day: '2027-10-31' })).toHaveLength(4)
})
