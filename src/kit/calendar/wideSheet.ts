import { onScopeDispose, type Ref } from 'vue'
import type { Day } from '@/core/helpers/days'

/** How near to an edge a finger drags the sheet along, and how far in each frame. */
const [NEAR, STEP] = [48, 8]

/** A sheet of days and hours that is larger than its window, and scrolls both ways. */
export const useWideSheet = (sheet: Readonly<Ref<HTMLElement | null>>) => {
  const placeOf = (selector: string) => sheet.value?.querySelector(selector)?.getBoundingClientRect()

  /** Brings the column of a day, and the line of a time (HH:mm), to the upper left. */
  const scrollTo = (day: Day, time?: string) => {
    const [first, column] = [placeOf('[data-date]'), placeOf(`[data-date="${day}"]`)]
    const [midnight, line] = [placeOf('[data-time]'), placeOf(`[data-time="${time}:00"]`)]
    if (first && column) sheet.value!.scrollLeft = column.left - first.left
    if (midnight && line) sheet.value!.scrollTop = line.top - midnight.top
  }

  /** The hours get their height some time after they were put on the page. */
  const sizes = new ResizeObserver(() => {
    if (!sheet.value || sheet.value.scrollHeight <= sheet.value.clientHeight) return
    sizes.disconnect()
    drawn()
  })
  let drawn: () => void
  const whenDrawn = (then: () => void) => {
    drawn = then
    sizes.observe(sheet.value!.firstElementChild!)
  }

  let finger: Touch | undefined
  let frame = 0
  const follow = ({ touches }: TouchEvent) => (finger = touches[0])
  const stepOf = (at: number, from: number, to: number) =>
    at < from + NEAR ? -STEP : at > to - NEAR ? STEP : 0
  const scroll = () => {
    const { left, right, top, bottom } = sheet.value!.getBoundingClientRect()
    if (finger)
      sheet.value!.scrollBy(stepOf(finger.clientX, left, right), stepOf(finger.clientY, top, bottom))
    frame = requestAnimationFrame(scroll)
  }
  const leaveFinger = () => {
    cancelAnimationFrame(frame)
    removeEventListener('touchmove', follow)
    finger = undefined
  }
  const followFinger = () => {
    addEventListener('touchmove', follow, { passive: true })
    frame = requestAnimationFrame(scroll)
  }

  onScopeDispose(() => {
    sizes.disconnect()
    leaveFinger()
  })
  return { scrollTo, whenDrawn, followFinger, leaveFinger }
}
