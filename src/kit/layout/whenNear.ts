import { watch, type ShallowRef } from 'vue'

/**
 * Calls `run` when the element comes close to the visible area, and whenever the user scrolls while it is close, for
 * example to load more at the end of a list.
 */
export const whenNear = (element: Readonly<ShallowRef<HTMLElement | null>>, run: () => unknown) => {
  watch(element, (shown, _, onCleanup) => {
    if (!shown) return
    const isNear = (entries: IntersectionObserverEntry[]) => entries.some(entry => entry.isIntersecting)
    const observer = new IntersectionObserver(entries => isNear(entries) && run(), { rootMargin: '1000px' })
    // After a fast scroll, Chromium sometimes does not report that the element has come close. It always reports the
    // first position of a new observation.
    const observeAgain = () => {
      observer.unobserve(shown)
      observer.observe(shown)
    }
    observer.observe(shown)
    addEventListener('scroll', observeAgain, { capture: true })
    onCleanup(() => {
      observer.disconnect()
      removeEventListener('scroll', observeAgain, { capture: true })
    })
  })
}
