import { computed, onScopeDispose, ref, watch } from 'vue'
import { today, type Day } from '@/core/helpers/days'
import { isReturning, router } from '@/core/routing'
import { sessionKey } from '@/core/session'
import { calColsSelect } from './calendars'
import { agendaFilter, noFilter } from './filter'
import type { useAgenda } from './shownItems'

const VISIT = ['agenda', 'scheduleProfessional', 'createEvent']
/** What was chosen to be shown lasts on the way to an item and back. Every other visit starts with the own calendar. */
export const endVisitElsewhere = () =>
  onScopeDispose(() => {
    if (VISIT.includes(String(router.currentRoute.value.name))) return
    calColsSelect.clear()
    agendaFilter.value = noFilter()
  })

/** Kept for whoever comes back from an item to the agenda. */
const shownDay = sessionKey<Day>('shownDay')
/** When the item begins that was saved last, as HH:mm. */
const savedHour = sessionKey<string>('savedHour')

/** Brings an item that was just saved into view. */
export const showOnAgenda = (day: Day, hour?: string) => {
  shownDay.set(day)
  savedHour.set(hour)
}

/** Any day of the period on screen. */
export const useShownDay = () => {
  savedHour.clear()
  if (!isReturning()) shownDay.clear()
  return computed({ get: () => shownDay.value ?? today(), set: day => shownDay.set(day) })
}

/** An evening that is looked at still shows what has just been. */
const HOURS_BEFORE_NOW = 2
const USUAL_START = 8
/** About as many fit on every screen. */
const HOURS_ON_SCREEN = 5

/**
 * The time at which days open: where the first item begins, or later when the current hour would be out of sight, or
 * what was just saved.
 */
export const useOpeningHour = (agenda: ReturnType<typeof useAgenda>) => {
  const usual = ref(USUAL_START)
  const settle = (isReady: boolean) => {
    if (!isReady) return
    const hours = agenda.entries.value.flatMap(({ start, allDay }) => (allDay ? [] : [start.getHours()]))
    const first = hours.length ? Math.min(...hours) : USUAL_START
    usual.value = Math.max(first, new Date().getHours() - HOURS_BEFORE_NOW)
    queueMicrotask(() => stop())
  }
  const stop = watch(agenda.ready, settle, { immediate: true })
  return computed(() => {
    const saved = savedHour.value ? parseInt(savedHour.value) : usual.value
    const isSeen = saved >= usual.value && saved < usual.value + HOURS_ON_SCREEN
    return `${String(isSeen ? usual.value : Math.max(0, saved - 1)).padStart(2, '0')}:00`
  })
}
