// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/vue'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { useTexts } from '@/i18n/testing'
import WeekStrip from '@/kit/calendar/WeekStrip.vue'
import { useSelectedDay } from './selectedDay'

beforeAll(() => useTexts('es'))
afterEach(() => void vi.useRealTimers())

it('changes to the new day on a page that was open overnight, unless the user has selected a day', async () => {
  const sleepUntil = (morning: Date) => {
    vi.setSystemTime(morning)
    return fireEvent(document, new Event('visibilitychange'))
  }
  vi.useFakeTimers({ now: new Date(2026, 11, 27, 22) })
  render({
    components: { WeekStrip },
    setup: () => ({ day: useSelectedDay() }),
    template: '<WeekStrip v-model="day" />',
  })
  const pressed = () => screen.getByRole('button', { pressed: true }).getAttribute('aria-label')
  expect(pressed()).toContain('27')

  await sleepUntil(new Date(2026, 11, 28, 7))
  expect(pressed()).toContain('28')

  await fireEvent.click(screen.getByRole('button', { name: /30/ }))
  await sleepUntil(new Date(2026, 11, 29, 7))
  expect(pressed()).toContain('30')
})
