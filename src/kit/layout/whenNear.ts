import { watch, type ShallowRef } from 'vue'

/** Calls `run` each time the element comes close to the visible area, for example to load more at the end of a list. */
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
