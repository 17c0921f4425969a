// @vitest-environment happy-dom
import { effectScope, nextTick, reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { atNoon, dayAfter, today } from '@/core/helpers/days'
import { useTimeline } from './timeline'

interface FakeSubscription {
  limit: () => number
  state: { ready: boolean; items: object[] }
}
const subscriptions = vi.hoisted(() => new Map<string, FakeSubscription>())
const session = vi.hoisted(() => ({ signOut: () => {} }))
vi.mock('@/core/connection', () => ({
  accounts: { userId: { value: 'client' }, onSignOut: (hook: () => void) => (session.signOut = hook) },
  subscribe(name: string, args: () => unknown[]) {
    const state = reactive({ ready: false, items: [] as object[] })
    subscriptions.set(name, { limit: () => args().at(-2) as number, state })
    return {
      get ready() {
        return state.ready
      },
      find: () => state.items,
    }
  },
}))

const inDays = (count: number) => ({
  _id: `${count}`,
  type: 'workout',
  date: atNoon(dayAfter(today(), count)),
})

it('keeps the visible days while more are loading, and waits for the response before it loads more', async () => {
  const timeline = effectScope().run(() => useTimeline(1))!
  const events = subscriptions.get('calEvents')!
  const answer = async (name: string) => {
    const { state, limit } = subscriptions.get(name)!
    const count = name === 'calEvents' ? limit() : 1
    state.items = Array.from({ length: count }, (_, at) => inDays(at + (name === 'calEvents' ? 0 : 1)))
    state.ready = true
    await nextTick()
  }
  for (const name of subscriptions.keys()) await answer(name)
  expect(timeline.days.value).toHaveLength(10)

  const before = events.limit()
  for (const { state } of subscriptions.values()) state.ready = false
  for (const _ of [1, 2, 3]) {
    timeline.showMore()
    await nextTick()
  }
  expect(timeline.days.value.length).toBeGreaterThanOrEqual(10)
  expect(events.limit()).toBeLessThanOrEqual(before + 10)
  for (const name of subscriptions.keys()) await answer(name)
  expect(timeline.days.value).toHaveLength(15)
})

it('still shows the days when the client returns, if the documents of a new day cannot be loaded', async () => {
  session.signOut()
  const open = () => {
    const page = effectScope()
    return { days: page.run(() => useTimeline(1))!.days, leave: () => page.stop() }
  }
  const { leave } = open()
  subscriptions.get('calEvents')!.state.items = [inDays(0), inDays(1)]
  for (const { state } of subscriptions.values()) state.ready = true
  await nextTick()
  leave()
  for (const { state } of subscriptions.values()) state.ready = false
  expect(open().days.value).toHaveLength(2)
  session.signOut()
  expect(open().days.value).toHaveLength(0)
})

it('begins with the present day when the client returns after midnight', () => {
  const open = () => effectScope().run(() => useTimeline(1))!.today.value
  const before = open()
  vi.useFakeTimers({ now: atNoon(dayAfter(today())) })
  expect(open()).toBe(dayAfter(before))
  vi.useRealTimers()
})
