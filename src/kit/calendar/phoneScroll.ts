import { onScopeDispose, type Ref } from 'vue'
import type { Day } from '@/core/helpers/days'

type Sheet = Readonly<Ref<HTMLElement | null>>

/** Scrolls the calendar of a week on phones, which is wider and higher than the element around it. */
export const useWeekScroll = (sheet: Sheet) => {
  const rectOf = (selector: string) => sheet.value?.querySelector(selector)?.getBoundingClientRect()

  /** Scrolls the column of a day and the line of a time (HH:mm) to the upper left corner. */
  const scrollTo = (day: Day, time?: string) => {
    const [first, column] = [rectOf('[data-date]'), rectOf(`[data-date="${day}"]`)]
    const [midnight, line] = [rectOf('[data-time]'), rectOf(`[data-time="${time}:00"]`)]
    if (first && column) sheet.value!.scrollLeft = column.left - first.left
    if (midnight && line) sheet.value!.scrollTop = line.top - midnight.top
  }

  let callback: () => void
  const sizes = new ResizeObserver(() => {
    if (!sheet.value || sheet.value.scrollHeight <= sheet.value.clientHeight) return
    sizes.disconnect()
    callback()
  })
  onScopeDispose(() => sizes.disconnect())
  /** Calls `then` as soon as the calendar library has drawn the hours. Before, the calendar cannot be scrolled. */
  const whenDrawn = (then: () => void) => {
    callback = then
    sizes.observe(sheet.value!.lastElementChild!)
  }
  return { scrollTo, whenDrawn }
}

/** In px: how close to an edge the finger has to be, and how far the calendar then scrolls in each frame. */
const [NEAR, STEP] = [48, 8]
const scrollStep = (at: number, from: number, to: number) => {
  if (at < from + NEAR) return -STEP
  return at > to - NEAR ? STEP : 0
}

/** Scrolls the calendar while a finger drags an entry near its edge. */
export const useEdgeScroll = (sheet: Sheet) => {
  let finger: Touch | undefined
  let frame = 0
  const follow = ({ touches }: TouchEvent) => (finger = touches[0])
  const scroll = () => {
    const { left, right, top, bottom } = sheet.value!.getBoundingClientRect()
    if (finger) {
      sheet.value!.scrollBy(scrollStep(finger.clientX, left, right), scrollStep(finger.clientY, top, bottom))
    }
    frame = requestAnimationFrame(scroll)
  }
  const start = () => {
    sheet.value!.style.scrollSnapType = 'none'
    addEventListener('touchmove', follow, { passive: true })
    frame = requestAnimationFrame(scroll)
  }
  const stop = () => {
    sheet.value?.style.removeProperty('scroll-snap-type')
    cancelAnimationFrame(frame)
    removeEventListener('touchmove', follow)
    finger = undefined
  }
  onScopeDispose(stop)
  return { start, stop }
}
