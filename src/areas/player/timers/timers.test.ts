// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { render, screen } from '@testing-library/vue'
import { expect, it, vi } from 'vitest'
import { confirm } from '@/kit/messages'
import CountdownTool from './CountdownTool.vue'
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

it('does not say that a time is missing if a field contains a number that is too large', async () => {
  render(CountdownTool)
  await userEvent.type(screen.getAllByRole('textbox').at(-1)!, '90')
  await userEvent.click(screen.getByRole('button', { name: 'modals.workoutCrono.START' }))
  expect(screen.getByText('kit.number.HIGH')).toBeTruthy()
  expect(screen.queryByText('modals.workoutCrono.NOTIME')).toBeNull()
})
