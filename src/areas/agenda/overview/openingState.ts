/**
 * Decides what the agenda shows when it opens: the period, the calendars and the hour. When the user returns from an
 * item, the agenda looks the same as before. A saved item is always visible.
 */
import { computed, onScopeDispose, ref, watch } from 'vue'
import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import { compileSelector } from '@/both/selector'
import { dayOf, today, type Day } from '@/core/helpers/days'
import { isReturning, router } from '@/core/routing'
import { sessionKey } from '@/core/session'
import type { Period } from '@/kit/calendar'
import { isAllDay } from '../agendaItem'
import { calColsSelect, shownCalendars } from '../calendars'
import { agendaFilter, noFilter, selectorOf } from '../filter/sessionFilter'
import type { useAgenda } from './shownItems'

/** The pages of the agenda. The chosen calendars and the filter are kept while the user stays on these pages. */
const AGENDA_ROUTES = ['agenda', 'scheduleProfessional', 'createEvent']
/** Resets the chosen calendars and the filter when the user leaves the pages of the agenda. */
export const resetAgendaOnLeave = () =>
  onScopeDispose(() => {
    if (AGENDA_ROUTES.includes(String(router.currentRoute.value.name))) return
    calColsSelect.clear()
    agendaFilter.value = noFilter()
  })

/** A day of the period that the agenda shows. */
const shownDay = sessionKey<Day>('shownDay')
/** The start of the item that was saved last. The agenda scrolls to this time. */
const savedStart = sessionKey<Date>('savedStart')

/** Makes a saved item visible on the agenda: shows its period and calendar, and clears a filter that would hide it. */
export const showOnAgenda = (type: AgendaKind, item: AgendaItem) => {
  shownDay.set(dayOf(item.date))
  savedStart.set(isAllDay(item) ? undefined : item.date)
  const calendars = shownCalendars.value
  if (!calendars.includes(item.owner)) calColsSelect.set([...calendars, item.owner])
  if (!compileSelector(selectorOf(agendaFilter.value, type))(item)) agendaFilter.value = noFilter()
}

/**
 * Returns the day whose period the agenda shows. This is today or, if the user returns to the agenda, the last shown
 * day.
 */
export const useShownDay = () => {
  savedStart.clear()
  if (!isReturning()) shownDay.clear()
  return computed({ get: () => shownDay.value ?? today(), set: day => shownDay.set(day) })
}

/** If the first item began long ago, the agenda scrolls to this many hours before the current time. */
const HOURS_BEFORE_NOW = 2
/** The hour to which the agenda scrolls if the period has no items. */
const DEFAULT_HOUR = 8
/** The number of hours that are visible even on small screens. */
const HOURS_ON_SCREEN = 5

const isWithin = ({ start, end }: Period, moment: Date) => moment >= start && moment < end

/** Returns `hour`, or an earlier hour if the title of an item would otherwise be cut off at the top. */
const hourWithoutCutItems = (hour: number, entries: readonly { start: Date; end?: Date }[]): number => {
  const isCut = ({ start, end }: { start: Date; end?: Date }) =>
    start.getHours() === hour - 1 && !!end && end.getTime() > new Date(start).setHours(hour, 0, 0, 0)
  return entries.some(isCut) ? hourWithoutCutItems(hour - 1, entries) : hour
}

/**
 * Returns the time to which the day and week views scroll: the start of the first item. If the current time or the last
 * saved item would then not be visible, returns another time.
 */
export const useOpeningHour = ({ period, ready, entries }: ReturnType<typeof useAgenda>) => {
  const firstHour = ref(DEFAULT_HOUR)
  const timedEntries = () => entries.value.filter(({ allDay }) => !allDay)
  const hours = () => timedEntries().map(({ start }) => start.getHours())
  let shownStart: number | undefined
  watch(
    () => (ready.value ? period.value : undefined),
    shown => {
      // Scroll only if the period has changed, and not if the user has chosen other calendars.
      if (!shown || shown.start.getTime() === shownStart) return
      shownStart = shown.start.getTime()
      const first = hours().length ? Math.min(...hours()) : DEFAULT_HOUR
      const now = new Date()
      const scrollHour = isWithin(shown, now) ? Math.max(first, now.getHours() - HOURS_BEFORE_NOW) : first
      firstHour.value = hourWithoutCutItems(scrollHour, timedEntries())
    },
    { immediate: true },
  )
  return computed(() => {
    const saved = savedStart.value
    const hour = saved && period.value && isWithin(period.value, saved) ? saved.getHours() : firstHour.value
    const isVisible = hour >= firstHour.value && hour < firstHour.value + HOURS_ON_SCREEN
    return `${String(isVisible ? firstHour.value : Math.max(0, hour - 1)).padStart(2, '0')}:00`
  })
}
