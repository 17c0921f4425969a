import { expect, it } from 'vitest'
import { defaultWeek, nextSlot, weekFault } from './weeklyHours'

const withHours = (...slots: [string, string][]) => {
  const week = defaultWeek()
  week[6]!.slots = slots.map(([start, end]) => ({ start, end }))
  return weekFault(week, 60)
}

it('returns an error if slots overlap, are incomplete or too short, or if no day is selected', () => {
  expect(withHours(['10:00', '12:00'], ['08:00', '10:00'], ['23:00', '24:00'])).toBe(false)
  const faults = [
    withHours(['08:00', '10:00'], ['09:59', '11:00']),
    withHours(['08:00', '12:00'], ['09:00', '10:00']),
    withHours(['12:00', '10:00']),
    withHours(['10:00', '10:00']),
    withHours(['10:00', '']),
    weekFault(
      defaultWeek().map(day => ({ ...day, selected: false, slots: [] })),
      60,
    ),
    weekFault(defaultWeek(), 61),
  ]
  expect(faults.every(Boolean)).toBe(true)
})

it('adds a slot one hour after the last one, unless it would end after midnight', () => {
  expect(nextSlot([])).toEqual({ start: '08:00', end: '09:00' })
  expect(nextSlot([{ start: '20:30', end: '22:00' }])).toEqual({ start: '23:00', end: '24:00' })
  expect(nextSlot([{ start: '21:00', end: '22:15' }])).toBeUndefined()
})
