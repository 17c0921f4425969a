import { shallowRef } from 'vue'
import { today, type Day } from '@/core/helpers/days'
import { openStandaloneDialog } from '@/kit/dialogs'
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
  /** Filters the items of the day. Default: all items. */
  isListed?: (item: CalendarItem) => boolean
  /** Called when the user clicks an item. The dialog stays open. */
  pick: (item: CalendarItem) => unknown
  /** Returns entries that are not tasks, such as reminders. */
  others?: (day: Day) => readonly ClientCalendarEntry[]
  /** Called when the user clicks an entry from `others`. */
  pickOther?: (entry: ClientCalendarEntry) => unknown
  /** Called when the user clicks the button that adds an item to this day. */
  add: (day: Day) => unknown
}
export const dayEvents = shallowRef<DayEvents>()

/** Any day in the month that is visible in a client's calendar. */
export const shownDay = shallowRef(today())
let shownClient = ''
/**
 * Sets the month that a client's calendar shows: the month of the day `wanted`, or the same month as before if the user
 * returns to the same client. Default: the current month.
 */
export const openMonth = (clientId: string, wanted?: Day) => {
  if (wanted || clientId !== shownClient) shownDay.value = wanted ?? today()
  shownClient = clientId
}
/** Shows the day of a new or moved item, in the month and in the dialog that lists a day. */
export const showDay = (day: Day) => {
  shownDay.value = day
  if (dayEvents.value) dayEvents.value = { ...dayEvents.value, day }
}

/** Opens the dialog that lists a client's items of one day. */
export const openDayEvents = (opened: DayEvents) => {
  dayEvents.value = opened
  void openStandaloneDialog('clientDayEvents', () => import('./clientDayEvents.vue'))
}

interface NewEvent {
  clientId: string
  day: Day
}
export const newEvent = shallowRef<NewEvent>()

/** Opens the dialog that adds an item to a client's calendar. */
export const openNewEvent = (opened: NewEvent) => {
  newEvent.value = opened
  void openStandaloneDialog('newEventModal', () => import('./newEvent/newEventModal.vue'))
}

/** An item of a client's calendar, or a workout posted in a group. */
export type ViewedEvent = { eventId: string; postId?: undefined } | { eventId?: undefined; postId: string }
export const viewedEvent = shallowRef<ViewedEvent>()

/**
 * Opens the dialog that shows an item of a client's calendar with its result. Trainers can edit and delete the item in
 * this dialog.
 */
export const openEvent = (opened: ViewedEvent) => {
  viewedEvent.value = opened
  void openStandaloneDialog('viewEventModal', () => import('./viewer/viewEventModal.vue'))
}

interface MealsOfDay extends Pick<DayEvents, 'clientId' | 'day'> {
  /** The id of the nutrition event whose meals are shown first. Default: the list of all plans of the day. */
  eventId?: string
}
export const mealsOfDay = shallowRef<MealsOfDay>()

/** Opens the dialog with the nutrition plans of a client on one day, for trainers. */
export const openMealsOfDay = (opened: MealsOfDay) => {
  mealsOfDay.value = opened
  void openStandaloneDialog('mealsOfDayModal', () => import('./viewer/mealsOfDayModal.vue'))
}
