// @vitest-environment happy-dom
import { render } from '@testing-library/vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { h, nextTick, shallowRef } from 'vue'
import { askToStartServices } from '@/areas/subscriptions/askToStartServices'
import { closeDialog, KitDialog, openDialog } from '@/kit/dialogs'
import { followServicesToBegin } from './servicesToBegin'

const waiting = shallowRef<{ _id: string }[]>([])
vi.mock('@/core/connection', async load => ({
  ...(await load<object>()),
  subscribe: () => ({ find: () => waiting.value }),
}))
vi.mock('@/areas/subscriptions/askToStartServices', () => ({ askToStartServices: vi.fn() }))

const setWaiting = (...ids: string[]) => {
  waiting.value = ids.map(_id => ({ _id }))
  return nextTick()
}
const askedClients = async () => {
  await vi.advanceTimersByTimeAsync(5000)
  return vi.mocked(askToStartServices).mock.calls.map(([clients]) => clients.map(({ _id }) => _id))
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('asks once about each client, about several clients together, and never during a dialog or while typing', async () => {
  const { container } = render(() => [h(KitDialog, { id: 'sampleLong' }), h('input')])
  followServicesToBegin()
  openDialog('sampleLong')
  await setWaiting('a')
  await setWaiting('a', 'b')
  expect(await askedClients()).toEqual([])
  await closeDialog('sampleLong')
  await vi.advanceTimersByTimeAsync(10)
  container.querySelector('input')!.focus()
  expect(await askedClients()).toEqual([])
  container.querySelector('input')!.blur()
  expect(await askedClients()).toEqual([['a', 'b']])
  await setWaiting('b')
  await setWaiting('b', 'c')
  expect(await askedClients()).toEqual([['a', 'b'], ['c']])
})
