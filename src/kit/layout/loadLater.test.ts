// @vitest-environment happy-dom
import { render, screen } from '@testing-library/vue'
import { beforeAll, expect, it, vi } from 'vitest'
import { h, type Component } from 'vue'
import { useTexts } from '@/i18n/testing'
import { loadLater } from './loadLater'

beforeAll(() => useTexts('es'))

const show = (load: () => Promise<{ default: Component }>) => {
  const part = loadLater(load)
  render({ render: () => h('section', [h(part, { meals: [] })]) })
}

it('tries again if loading a component fails, and shows an error if it keeps failing', async () => {
  vi.useFakeTimers()
  const load = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'))
  load.mockResolvedValue({ default: { render: () => h('p', 'Desayuno') } })
  show(load)
  await vi.advanceTimersByTimeAsync(500)
  expect(screen.getByRole('status').getAttribute('meals')).toBeNull()
  await vi.advanceTimersByTimeAsync(1000)
  screen.getByText('Desayuno')
  expect(load).toHaveBeenCalledTimes(2)

  show(vi.fn().mockRejectedValue(new TypeError('Failed to fetch')))
  await vi.advanceTimersByTimeAsync(20_000)
  screen.getByRole('alert')
  vi.useRealTimers()
})
