import { ref, watch } from 'vue'
import type { useAgenda } from './shownItems'

/** An evening that is looked at still shows what has just been. */
const HOURS_BEFORE_NOW = 2
const USUAL_START = 8

/** The time at which days open: where the first item begins, or later when the current hour would be out of sight. */
export const useOpeningHour = (agenda: ReturnType<typeof useAgenda>) => {
  const time = ref('08:00')
  const stop = watch(agenda.ready, isReady => {
    if (!isReady) return
    const hours = agenda.entries.value.flatMap(({ start, allDay }) => (allDay ? [] : [start.getHours()]))
    const first = hours.length ? Math.min(...hours) : USUAL_START
    const hour = Math.max(first, new Date().getHours() - HOURS_BEFORE_NOW)
    time.value = `${String(hour).padStart(2, '0')}:00`
    stop()
  })
  return time
}
