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
/** What was chosen to be shown lasts on the way to an item and back. Every other visit starts with the own calendar. */
export const endVisitElsewhere = () =>
  onScopeDispose(() => {
    if (VISIT.includes(String(router.currentRoute.value.name))) return
    calColsSelect.clear()
    agendaFilter.value = noFilter()
  })

/** Kept for whoever comes back from an item to the agenda. */
const shownDay = sessionKey<Day>('shownDay')
/** When the item begins that was saved last. */
const savedStart = sessionKey<Date>('savedStart')

/** Brings an item that was just saved into view, whatever week, calendars and kinds were shown before. */
export const showOnAgenda = (type: AgendaKind, item: AgendaItem) => {
  shownDay.set(dayOf(item.date))
  savedStart.set(isAllDay(item) ? undefined : item.date)
  const calendars = shownCalendars.value
  if (!calendars.includes(item.owner)) calColsSelect.set([...calendars, item.owner])
  if (!compileSelector(selectorOf(agendaFilter.value, type))(item)) agendaFilter.value = noFilter()
}

/** Any day of the period on screen. */
export const useShownDay = () => {
  savedStart.clear()
  if (!isReturning()) shownDay.clear()
  return computed({ get: () => shownDay.value ?? today(), set: day => shownDay.set(day) })
}

/** An evening that is looked at still shows what has just been. */
const HOURS_BEFORE_NOW = 2
const USUAL_START = 8
/** About as many fit on every screen. */
const HOURS_ON_SCREEN = 5

const isWithin = ({ start, end }: Stretch, moment: Date) => moment >= start && moment < end

/** What began in the hour before would show without its name. */
const beforeWhatBegins = (hour: number, entries: readonly { start: Date; end?: Date }[]): number => {
  const isCut = ({ start, end }: { start: Date; end?: Date }) =>
    start.getHours() === hour - 1 && !!end && end.getTime() > new Date(start).setHours(hour, 0, 0, 0)
  return entries.some(isCut) ? beforeWhatBegins(hour - 1, entries) : hour
}

/**
 * The time at which days open: where the first item of the period begins, or later when the current hour would be out
 * of sight, or what was just saved.
 */
export const useOpeningHour = ({ period, ready, entries }: ReturnType<typeof useAgenda>) => {
  const usual = ref(USUAL_START)
  const timed = () => entries.value.filter(({ allDay }) => !allDay)
  const hours = () => timed().map(({ start }) => start.getHours())
  let opened: number | undefined
  watch(
    () => (ready.value ? period.value : undefined),
    shown => {
      // Whoever has chosen other calendars stays at the hour that they look at.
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
