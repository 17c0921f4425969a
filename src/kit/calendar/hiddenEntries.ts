import { computed, onScopeDispose, shallowRef } from 'vue'
import { dayOf, type Day } from '@/core/helpers/days'
import type { CalendarEntry } from './entries'

/** The visible part of a calendar with hours. `from` and `until` are hours since midnight. */
interface VisiblePart {
  from: number
  until: number
  days: ReadonlySet<string>
  hourHeight: number
}

/** In hours. An entry is treated as hidden if no more than this is visible. */
const MIN_VISIBLE_HOURS = 0.25
const HOUR = 3_600_000

const scrollerOf = (line: Element) => {
  let box = line.parentElement
  while (box && !(box.scrollHeight > box.clientHeight && getComputedStyle(box).overflowY === 'auto'))
    box = box.parentElement
  return box
}

/**
 * Finds the entries above and below the visible hours, on the visible days. `toAbove` and `toBelow` scroll to the
 * nearest of these entries. Call `update` when other days are shown.
 */
export const useHiddenEntries = (sheet: HTMLElement, entries: () => readonly CalendarEntry[]) => {
  const visible = shallowRef<VisiblePart>()
  const rectOf = (selector: string) => sheet.querySelector(selector)?.getBoundingClientRect()

  const measure = () => {
    const line = sheet.querySelector('[data-time="00:00:00"]')
    const [midnight, noon] = [line?.getBoundingClientRect(), rectOf('[data-time="12:00:00"]')]
    const view = line && scrollerOf(line)?.getBoundingClientRect()
    if (!midnight || !noon || !view) return (visible.value = undefined)
    const hourHeight = (noon.top - midnight.top) / 12
    // On phones, the entries for whole days cover the first hours.
    const covered = rectOf("[role='rowgroup'] > [role='row']:first-child:not(:last-child)")?.bottom ?? 0
    const top = Math.max(view.top, covered)
    const columns = [...sheet.querySelectorAll<HTMLElement>("[role='cell'][data-date]")]
    const isVisible = (box: DOMRect) => box.left < view.right - 16 && box.right > view.left + 64
    return (visible.value = {
      from: (top - midnight.top) / hourHeight,
      until: (view.bottom - midnight.top) / hourHeight,
      days: new Set(
        columns
          .filter(column => isVisible(column.getBoundingClientRect()))
          .map(column => column.dataset.date!),
      ),
      hourHeight,
    })
  }
  let frame = 0
  const update = () => {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(measure)
  }
  const sizes = new ResizeObserver(update)
  sizes.observe(sheet)
  // Scroll events do not bubble, so `capture` is needed: on wide screens, an element within `sheet` scrolls.
  sheet.addEventListener('scroll', update, { capture: true, passive: true })
  onScopeDispose(() => {
    sheet.removeEventListener('scroll', update, { capture: true })
    sizes.disconnect()
    cancelAnimationFrame(frame)
  })

  const timedEntries = computed(() =>
    entries().flatMap(({ start, end, allDay }) => {
      if (allDay || !visible.value?.days.has(dayOf(start) satisfies Day)) return []
      const from = start.getHours() + start.getMinutes() / 60
      return [{ from, until: from + (end ? (end.getTime() - start.getTime()) / HOUR : 0) }]
    }),
  )
  const above = computed(() =>
    timedEntries.value.filter(({ until }) => until <= visible.value!.from + MIN_VISIBLE_HOURS),
  )
  const below = computed(() =>
    timedEntries.value.filter(({ from }) => from >= visible.value!.until - MIN_VISIBLE_HOURS),
  )

  /** Scrolls so that the given hour is at the upper edge. */
  const scrollTo = (hour: number) => {
    const line = sheet.querySelector('[data-time="00:00:00"]')
    if (!line || !visible.value) return
    const { from, hourHeight } = visible.value
    scrollerOf(line)?.scrollBy({ top: (hour - from - MIN_VISIBLE_HOURS) * hourHeight, behavior: 'smooth' })
  }
  return {
    update,
    above,
    below,
    toAbove: () => scrollTo(Math.max(...above.value.map(({ from }) => from))),
    toBelow: () => scrollTo(Math.min(...below.value.map(({ from }) => from))),
  }
}
