import { onScopeDispose, shallowRef } from 'vue'
import { formatPeriod } from '@/core/helpers/dateTime'
import { addDays, dayAfter, startOfDay, type Day } from '@/core/helpers/days'
import { announce } from '../messages'
import type { Period } from './entries'

/** In ms. After a press of this length, moving the finger marks days. After a shorter press, it scrolls the page. */
const LONG_PRESS = 500

interface PointerPosition {
  clientX: number
  clientY: number
}
/** Returns the day under a pointer, even if an entry covers it. */
const dayAt = ({ clientX, clientY }: PointerPosition) =>
  document
    .elementsFromPoint(clientX, clientY)
    .flatMap(element => (element as HTMLElement).dataset.date ?? [])[0] as Day | undefined

/**
 * Returns the period from one day to another. Returns undefined if both are the same day, because this was only a
 * click.
 */
const periodBetween = (one: Day, other: Day): Period | undefined => {
  if (one === other) return undefined
  const [first, last] = [one, other].sort() as [Day, Day]
  return { start: startOfDay(first), end: startOfDay(dayAfter(last)), allDay: true }
}

const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 }

/**
 * Lets the user mark several days: by dragging the mouse, by dragging a finger after a long press, or by the arrow keys
 * with Shift. Calls `onMarked` with the marked days.
 */
export const useMarking = (onMarked: (marked?: Period) => void) => {
  const dragged = shallowRef<Period>()
  let from: Day | undefined
  let longPressTimer: ReturnType<typeof setTimeout>

  const followPointer = (pointer: PointerPosition) => {
    const day = dayAt(pointer)
    if (from && day) dragged.value = periodBetween(from, day)
  }
  const followFinger = (event: TouchEvent) => {
    if (!from) return stop()
    event.preventDefault()
    followPointer(event.touches[0]!)
  }
  const finish = () => {
    if (dragged.value) onMarked(dragged.value)
    stop()
  }
  const stop = () => {
    clearTimeout(longPressTimer)
    from = dragged.value = undefined
    removeEventListener('pointermove', followPointer)
    removeEventListener('pointerup', finish)
    removeEventListener('touchmove', followFinger)
    removeEventListener('touchend', finish)
    removeEventListener('touchcancel', stop)
  }
  onScopeDispose(stop)

  const startDrag = (event: PointerEvent) => {
    stop()
    if (event.button) return
    const day = dayAt(event)
    if (event.pointerType === 'touch') {
      longPressTimer = setTimeout(() => (from = day), LONG_PRESS)
      addEventListener('touchmove', followFinger, { passive: false })
      addEventListener('touchend', finish)
      addEventListener('touchcancel', stop)
    } else {
      from = day
      addEventListener('pointermove', followPointer)
      addEventListener('pointerup', finish)
    }
  }
  let markedByKey: { from: Day; to: Day } | undefined
  const markByKey = (event: KeyboardEvent, day: Day) => {
    const step = STEPS[event.key]
    if (!event.shiftKey || !step) return
    event.preventDefault()
    const to = dayAfter(day, step)
    const next = document.querySelector<HTMLElement>(`[data-date="${to}"] :is(button, [role='link'])`)
    if (!next) return
    markedByKey = { from: markedByKey?.to === day ? markedByKey.from : day, to }
    next.focus()
    const marked = periodBetween(markedByKey.from, to)
    if (marked) announce(formatPeriod(marked.start, addDays(marked.end, -1)))
    onMarked(marked)
  }

  return { startDrag, dragged, markByKey }
}
