export { calendarItems, dayItems } from './dayItems'
export {
  generateEventBackground,
  generateEventElement,
  generateEventElement_mobile,
  type CalendarItem,
  type ClientCalendarEntry,
  type EntryFace,
} from './entries'
export { openDayEvents, openEvent, openNewEvent, type DayEvents } from './openers'
/** Draws one entry, in the calendar's slot `entry`. */
export { default as ClientEntry } from './ClientEntry.vue'
