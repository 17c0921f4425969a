import { expect, test } from 'vitest'
import { dayWithMoment } from './plannedDays'
import { localDifference, atLocal, dayIn, laterOnClock } from './timeZones'

test.each([
  ['2025-01-15', 0, 'Europe/Madrid', '2025-01-14T23:00Z'],
  ['2025-07-15', 9, 'America/New_York', '2025-07-15T13:00Z'],
  ['2025-07-15', 0, 'Asia/Kolkata', '2025-07-14T18:30Z'],
  ['2025-03-30', 1, 'Europe/Madrid', '2025-03-30T00:00Z'],
  ['2025-03-30', 3, 'Europe/Madrid', '2025-03-30T01:00Z'],
  ['2025-10-26', 2, 'Europe/Madrid', '2025-10-26T00:00Z'],
  ['2025-10-26', 3, 'Europe/Madrid', '2025-10-26T02:00Z'],
  // On this day, the clocks jump from midnight to one o'clock.
  ['2025-09-07', 0, 'America/Santiago', '2025-09-07T04:00Z'],
  ['2025-09-06', 0, 'America/Santiago', '2025-09-06T04:00Z'],
  ['2025-09-08', 0, 'America/Santiago', '2025-09-08T03:00Z'],
])('%s at %i in %s', (day, hour, zone, expected) => {
  expect(atLocal(day, hour, zone)).toEqual(new Date(expected))
})

test('a moved event keeps its local time when the clocks change', () => {
  const zone = 'Europe/Madrid'
  const [monday, wednesday] = [new Date('2025-03-24T09:00Z'), new Date('2025-03-26T10:30Z')]
  const by = localDifference(monday, wednesday, zone)
  expect(laterOnClock(new Date('2025-03-31T08:00Z'), by, zone)).toEqual(new Date('2025-04-02T09:30Z'))
  expect(laterOnClock(new Date('2025-03-29T09:00Z'), by, zone)).toEqual(new Date('2025-03-31T09:30Z'))
})

test.each([
  ['Europe/Madrid', 'America/New_York', 12],
  ['Europe/Madrid', 'Pacific/Auckland', 6],
  ['America/Mexico_City', 'Asia/Tokyo', 4.5],
  ['Pacific/Auckland', 'America/Los_Angeles', 22.5],
])('a day planned in %s is the same day in %s', (zone, other, hour) => {
  const { date: moment } = dayWithMoment('2027-01-15', [zone, other])
  expect(moment).toEqual(atLocal('2027-01-15', hour, zone))
  expect(dayIn(other, moment)).toBe('2027-01-15')
})
