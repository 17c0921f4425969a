// @vitest-environment happy-dom
import { render, screen } from '@testing-library/vue'
import { expect, it, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { settings } from '@/core/settings'
import ExternalPays from './externalPays.vue'

const sums = reactive({ ready: true, count: (name: string) => (name === 'payed eur' ? 76_486 : 0) })
vi.mock(import('@/core/connection'), async original => ({
  ...(await original()),
  subscribe: (() => sums) as never,
}))

it('shows a dash instead of the old sums while another period is loading', async () => {
  settings.currencies = [{ name: 'eur', symbol: '€' }]
  render(ExternalPays, { global: { stubs: { ReceiptList: true } } })
  screen.getByText(/^764,86/)
  sums.ready = false
  await nextTick()
  expect(screen.queryByText(/^764,86/)).toBeNull()
  expect(screen.getAllByText('–')).toHaveLength(2)
})
