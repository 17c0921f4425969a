/**
 * What the agenda shows when it opens: the period, the calendars and the hour. Returning from an item shows the same as
 * before, and a saved item is always visible.
 */
import { computed, onScopeDispose, ref, watch } from 'vue'
import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import { compileSelector } from '@/both/selector'
import { dayOf, today, type Day } from '@/core/helpers/days'
import { isReturning, router } from '@/core/routing'
import { sessionKey } from '@/core/session'
import type { Stretch } from '@/kit/calendar'
import { isAllDay } from '../agendaItem'
import { calColsSelect, shownCalendars } from '../calendars'
import { agendaFilter, noFilter, selectorOf } from '../filter/filter'
import type { useAgenda } from './shownItems'

const VISIT = ['agenda', 'scheduleProfessional', 'createEvent']
/**
 * Keeps the chosen calendars and the filter while the user opens an item and returns. Leaving the agenda resets them.
 */
export const resetAgendaOnLeave = () =>
  onScopeDispose(() => {
    if (VISIT.includes(String(router.currentRoute.value.name))) return
    calColsSelect.clear()
    agendaFilter.value = noFilter()
  })

/** Kept so that returning from an item shows the same period. */
const shownDay = sessionKey<Day>('shownDay')
/** The start of the item that was saved last. */
const savedStart = sessionKey<Date>('savedStart')

/** Makes a saved item visible on the agenda: shows its period and calendar, and clears a filter that would hide it. */
export const showOnAgenda = (type: AgendaKind, item: AgendaItem) => {
  shownDay.set(dayOf(item.date))
  savedStart.set(isAllDay(item) ? undefined : item.date)
  const calendars = shownCalendars.value
  if (!calendars.includes(item.owner)) calColsSelect.set([...calendars, item.owner])
  if (!compileSelector(selectorOf(agendaFilter.value, type))(item)) agendaFilter.value = noFilter()
}

/** A day within the visible period. Starts with today, unless the user returns to the agenda. */
export const useShownDay = () => {
  savedStart.clear()
  if (!isReturning()) shownDay.clear()
  return computed({ get: () => shownDay.value ?? today(), set: day => shownDay.set(day) })
}

/** If the first item began long ago, the view starts this many hours before the current time. */
const HOURS_BEFORE_NOW = 2
const USUAL_START = 8
/** This many hours fit on every screen. */
const HOURS_ON_SCREEN = 5

const isWithin = ({ start, end }: Stretch, moment: Date) => moment >= start && moment < end

/** Starts an hour earlier if an item would be cut off at the top, since its title would be hidden. */
const beforeWhatBegins = (hour: number, entries: readonly { start: Date; end?: Date }[]): number => {
  const isCut = ({ start, end }: { start: Date; end?: Date }) =>
    start.getHours() === hour - 1 && !!end && end.getTime() > new Date(start).setHours(hour, 0, 0, 0)
  return entries.some(isCut) ? beforeWhatBegins(hour - 1, entries) : hour
}

/**
 * The time to which the day and week views scroll: the first item of the period, or later if the current time would not
 * be visible. If the item that was saved last would not be visible there, an hour before that item.
 */
export const useOpeningHour = ({ period, ready, entries }: ReturnType<typeof useAgenda>) => {
  const usual = ref(USUAL_START)
  const timed = () => entries.value.filter(({ allDay }) => !allDay)
  const hours = () => timed().map(({ start }) => start.getHours())
  let opened: number | undefined
  watch(
    () => (ready.value ? period.value : undefined),
    shown => {
      // Choosing other calendars does not scroll: only a new period does.
      if (!shown || shown.start.getTime() === opened) return
      opened = shown.start.getTime()
      const first = hours().length ? Math.min(...hours()) : USUAL_START
      const now = new Date()
      const wanted = isWithin(shown, now) ? Math.max(first, now.getHours() - HOURS_BEFORE_NOW) : first
      usual.value = beforeWhatBegins(wanted, timed())
    },
    { immediate: true },
  )
  return computed(() => {
    const saved = savedStart.value
    const hour = saved && period.value && isWithin(period.value, saved) ? saved.getHours() : usual.value
    const isSeen = hour >= usual.value && hour < usual.value + HOURS_ON_SCREEN
    return `${String(isSeen ? usual.value : Math.max(0, hour - 1)).padStart(2, '0')}:00`
  })
}
