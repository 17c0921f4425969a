import { expect, it } from 'vitest'
import type { Day } from '@/core/helpers/days'
import { dayTicks, valueTicks } from './ticks'

it.each([
  [
    [71.2, 79.8],
    [70, 72, 74, 76, 78, 80],
  ],
  [
    [0.12, 0.31],
    [0.1, 0.15, 0.2, 0.25, 0.3, 0.35],
  ],
  [[72], [68, 70, 72, 74, 76]],
  [
    [0, 0],
    [0, 1],
  ],
  [
    [-3, 12],
    [-5, 0, 5, 10, 15],
  ],
])('labels the vertical axis for the values %j with %j', (values, ticks) => {
  expect(valueTicks(values)).toEqual(ticks)
})

it.each([
  ['2026-03-27', '2026-04-02', 4, ['27/03', '29/03', '31/03', '02/04']],
  ['2025-11-20', '2026-03-02', 8, ['dic 2025', 'ene 2026', 'feb 2026', 'mar 2026']],
  ['2024-01-31', '2026-12-31', 3, ['feb 2024', 'feb 2025', 'feb 2026']],
])('labels the horizontal axis from %s to %s with at most %i labels', (first, last, most, labels) => {
  const shown = dayTicks(first as Day, last as Day, most).map(({ label }) =>
    label.toLowerCase().replace('.', ''),
  )
  expect(shown).toEqual(labels)
})
