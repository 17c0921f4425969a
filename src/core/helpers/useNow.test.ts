// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { computed, effectScope } from 'vue'
import { today } from './days'
import { followToday } from './useNow'

it('updates today’s date on a page that stays open overnight', () => {
  vi.useFakeTimers({ now: new Date(2027, 2, 1, 23, 59) })
  const scope = effectScope()
  scope.run(followToday)
  const shown = computed(today)
  expect(shown.value).toBe('2027-03-01')
  vi.advanceTimersByTime(120_000)
  expect(shown.value).toBe('2027-03-02')
  scope.stop()
  vi.useRealTimers()
})
