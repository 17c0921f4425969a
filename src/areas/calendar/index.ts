export { calendarItems, dayItems } from './dayItems'
export {
  generateEventElement,
  generateEventElement_mobile,
  combineByKind,
  type CalendarItem,
  type ClientCalendarEntry,
} from './entries'
export { openDayEvents, openEvent } from './openers'
/** Draws an entry in the slot `entry` of the calendar. */
export { default as ClientEntry } from './ClientEntry.vue'
