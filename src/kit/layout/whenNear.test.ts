// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import { whenNear } from './whenNear'

afterEach(() => void vi.unstubAllGlobals())

it('notices after a scroll that the element is near, even if the browser only reports first positions', async () => {
  let isIntersecting = false
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(readonly report: (entries: object[]) => void) {}
      observe = () => this.report([{ isIntersecting }])
      unobserve() {}
      disconnect() {}
    },
  )
  const loadMore = vi.fn()
  const end = shallowRef<HTMLElement | null>(null)
  const scope = effectScope()
  scope.run(() => whenNear(end, loadMore))
  end.value = document.body.appendChild(document.createElement('div'))
  await nextTick()
  expect(loadMore).not.toHaveBeenCalled()

  isIntersecting = true
  document.body.dispatchEvent(new Event('scroll'))
  expect(loadMore).toHaveBeenCalledOnce()

  scope.stop()
  document.body.dispatchEvent(new Event('scroll'))
  expect(loadMore).toHaveBeenCalledOnce()
})
