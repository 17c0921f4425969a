import { shallowRef } from 'vue'
import { today, type Day } from '@/core/helpers/days'
import { openBeside } from '@/kit/dialogs'
import type { CalendarItem, ClientCalendarEntry } from './entries'

declare module '@/kit/dialogs' {
  interface Dialogs {
    clientDayEvents: true
    newEventModal: true
    viewEventModal: true
    mealsOfDayModal: true
  }
}

export interface DayEvents {
  clientId: string
  day: Day
  /** What of the day is listed; without it everything. */
  isListed?: (item: CalendarItem) => boolean
  /** A tap on an item. The list stays open until the page is left. */
  pick: (item: CalendarItem) => unknown
  /** What else stands on the day, such as reminders, and where it leads. */
  others?: (day: Day) => readonly ClientCalendarEntry[]
  pickOther?: (entry: ClientCalendarEntry) => unknown
  /** The button for something new on this day. */
  add: (day: Day) => unknown
}
export const dayEvents = shallowRef<DayEvents>()

/** A day of the month on a client's calendar. */
export const shownDay = shallowRef(today())
let shownClient = ''
/** Whoever comes back to the same client finds the month that was left. */
export const beginMonth = (clientId: string, wanted?: Day) => {
  if (wanted || clientId !== shownClient) shownDay.value = wanted ?? today()
  shownClient = clientId
}
/** Brings what was just planned or moved into view: in the month, and in the list of a day that lies over it. */
export const showDay = (day: Day) => {
  shownDay.value = day
  if (dayEvents.value) dayEvents.value = { ...dayEvents.value, day }
}

/** Lists what a client has on one day; nothing else has to stand in the page. */
export const openDayEvents = (opened: DayEvents) => {
  dayEvents.value = opened
  void openBeside('clientDayEvents', () => import('./clientDayEvents.vue'))
}

interface NewEvent {
  clientId: string
  day: Day
}
export const newEvent = shallowRef<NewEvent>()

/** Puts something new on a client's calendar. */
export const openNewEvent = (opened: NewEvent) => {
  newEvent.value = opened
  void openBeside('newEventModal', () => import('./newEvent/newEventModal.vue'))
}

/** One event of a client's calendar by its id, or the workout that was posted in a group. */
export type ViewedEvent = { eventId: string; postId?: undefined } | { eventId?: undefined; postId: string }
export const viewedEvent = shallowRef<ViewedEvent>()

/** For trainers: what has become of an event, and whatever can be done with it. */
export const openEvent = (opened: ViewedEvent) => {
  viewedEvent.value = opened
  void openBeside('viewEventModal', () => import('./viewer/viewEventModal.vue'))
}

export const mealsOfDay = shallowRef<Pick<DayEvents, 'clientId' | 'day'>>()

/** For trainers: the nutrition plans that a client follows on one day. */
export const openMealsOfDay = (opened: Pick<DayEvents, 'clientId' | 'day'>) => {
  mealsOfDay.value = opened
  void openBeside('mealsOfDayModal', () => import('./viewer/mealsOfDayModal.vue'))
}
