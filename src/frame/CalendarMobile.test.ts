// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/vue'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { today } from '@/core/helpers/days'
import { useTexts } from '@/i18n/testing'
import CalendarMobile from './CalendarMobile.vue'
import { chosenDay } from './week'

beforeAll(() => useTexts('es'))
afterEach(() => void vi.useRealTimers())

it('goes on to the new day on a phone that lay open overnight, until a day is chosen', async () => {
  const sleepUntil = (morning: Date) => {
    vi.setSystemTime(morning)
    return fireEvent(document, new Event('visibilitychange'))
  }
  vi.useFakeTimers({ now: new Date(2026, 11, 27, 22) })
  render(CalendarMobile)
  const pressed = () => screen.getByRole('button', { pressed: true }).textContent?.trim()
  expect(pressed()).toBe('27')

  await sleepUntil(new Date(2026, 11, 28, 7))
  expect(pressed()).toBe('28')
  expect(chosenDay(today())).toBe('2026-12-28')

  await fireEvent.click(screen.getByRole('button', { name: '30' }))
  await sleepUntil(new Date(2026, 11, 29, 7))
  expect(pressed()).toBe('30')
  expect(chosenDay(today())).toBe('2026-12-30')
})
