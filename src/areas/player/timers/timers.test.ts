// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { confirm } from '@/kit/messages'
import { endTimer, startRest, startStopwatch, isStripHidden, timer } from './timers'

vi.mock(import('@/kit/messages'), async load => ({ ...(await load()), confirm: vi.fn() }))
vi.mock(import('@/kit/sounds'), () => ({ allowSound: vi.fn(), playSound: vi.fn() }))

it('shows the strip when a rest starts, and asks before a rest replaces the stopwatch', async () => {
  await startRest(60)
  isStripHidden.value = true
  await startRest(30)
  expect(timer.value).toMatchObject({ tool: 'timer', time: { seconds: 30 } })
  expect(isStripHidden.value).toBe(false)

  endTimer()
  startStopwatch()
  await startRest(60)
  expect(timer.value?.tool).toBe('chronometer')
  await vi.mocked(confirm).mock.lastCall![0].action!()
  expect(timer.value?.tool).toBe('timer')
  endTimer()
})
