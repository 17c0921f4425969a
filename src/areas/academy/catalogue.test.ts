import { expect, test } from 'vitest'
import type { Course } from '@/both/contract/academy'
import { inModuleOrder, timeModuleList } from './catalogue'

test.each([
  [['00:10:30', '00:55:45', undefined, ''], '01:06:15'],
  [['99:59:59', '0:00:01'], '100:00:00'],
  [[], '00:00:00'],
])('adds up the durations %j to %s', (durations, total) => {
  expect(timeModuleList(durations.map(timeSess => ({ timeSess })))).toBe(total)
})

test('sorts courses by their module number, and courses without a number last', () => {
  const names = ['Extra', 'Módulo VIII', 'Módulo V', 'Módulo IV', 'Módulo I']
  const sorted = inModuleOrder(names.map(name => ({ name }) as Course))
  expect(sorted.map(({ name }) => name)).toEqual(names.toReversed())
})
