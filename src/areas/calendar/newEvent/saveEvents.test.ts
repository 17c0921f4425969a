// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import type { Day } from '@/core/helpers/days'
import { taskValues } from '@/areas/tasks'
import { newEventFaults } from './saveEvents'

it('refuses a series of messages that begins in the past', () => {
  // A Wednesday at 11:00
  vi.setSystemTime(new Date(2027, 2, 3, 11))
  const onSundaysAndWednesdays = [true, false, false, true, false, false, false]
  const repetition = { repeats: true, weekDays: onSundaysAndWednesdays, everyWeeks: '1', forWeeks: '1' }
  const faultAt = (hour: string) =>
    newEventFaults({
      ...taskValues(),
      kind: 'message',
      message: { hour, text: 'Hello' },
      day: '2027-03-03' as Day,
      repetition: { ...repetition, end: 'concreteDay', until: '2027-03-20' as Day },
    }).day
  expect([faultAt('12'), !!faultAt('9')]).toEqual([false, true])
  vi.useRealTimers()
})
