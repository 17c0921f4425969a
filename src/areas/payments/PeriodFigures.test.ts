// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/vue'
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { callQuietly } from '@/core/connection'
import PeriodFigures from './PeriodFigures.vue'

vi.mock(import('@/core/connection'), async original => ({
  ...(await original()),
  callQuietly: vi.fn(),
  subscribe: (() => ({ ready: true, count: () => 0 })) as never,
}))

it('ignores a late response for a period that is no longer selected', async () => {
  const answers: ((counts: object) => void)[] = []
  vi.mocked(callQuietly).mockImplementation(
    () => new Promise<never>(resolve => answers.push(resolve as never)),
  )
  render(PeriodFigures, { props: { account: 'acct_1' } })
  const choose = (name: string) => fireEvent.update(screen.getByRole('combobox'), name)
  const answer = async (at: number, succeeded: number) => {
    answers[at]!({ succeeded, pending: 0, failed: 0 })
    await vi.dynamicImportSettled()
    await nextTick()
  }
  await answer(0, 7)
  screen.getByText('7')
  await choose('lastYear')
  expect(screen.queryByText('7')).toBeNull()
  await choose('lastFirstOfMonth')
  await answer(1, 99)
  screen.getByText('7')
})
