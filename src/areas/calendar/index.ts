export { calendarItems, dayItems } from './dayItems'
export {
  generateEventElement,
  generateEventElement_mobile,
  onePerKind,
  type CalendarItem,
  type ClientCalendarEntry,
} from './entries'
export { openDayEvents, openEvent } from './openers'
/** Draws one entry, in the calendar's slot `entry`. */
export { default as ClientEntry } from './ClientEntry.vue'
