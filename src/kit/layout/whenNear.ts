import { watch, type ShallowRef } from 'vue'

/** Runs whenever an element, such as the end of a list, is about to be scrolled into sight. */
export const whenNear = (element: Readonly<ShallowRef<HTMLElement | null>>, run: () => unknown) => {
  watch(element, (shown, _, onCleanup) => {
    if (!shown) return
    const observer = new IntersectionObserver(([entry]) => entry!.isIntersecting && run(), {
      rootMargin: '1000px',
    })
    observer.observe(shown)
    onCleanup(() => observer.disconnect())
  })
}
