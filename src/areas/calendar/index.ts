import { defineAsyncComponent } from 'vue'

export { calendarItems, dayItems } from './dayItems'
export {
  generateEventBackground,
  generateEventElement,
  generateEventElement_mobile,
  type CalendarItem,
  type ClientCalendarEntry,
  type EntryFace,
} from './entries'
export { iconOf, KINDS, type ItemType } from './kinds'
export { openDayEvents, openEvent, openNewEvent, type DayEvents } from './openers'
/** Draws one entry, in the calendar's slot `entry`. */
export const ClientEntry = defineAsyncComponent(() => import('./ClientEntry.vue'))
/** What was reported of something done: `reportOf(event)`. */
export const ResultReport = defineAsyncComponent(() => import('./viewer/ResultReport.vue'))
export { figuresOf, reportOf } from './viewer/results'

// What a day can ask for: programs put the same on their days.
export { cardioTask, cardioValues } from './tasks/cardio'
export { messageTask, messageValues } from './tasks/message'
export {
  addressOf,
  placeFaults,
  sessionFaults,
  sessionTask,
  sessionValues,
  type SessionValues,
} from './tasks/session'
export {
  bodyTasks,
  chooseKind,
  isIncomplete,
  taskKinds,
  taskValues,
  workoutTask,
  type TaskKind,
  type TaskValues,
} from './tasks/task'
export { videoTask, videoValues } from './tasks/video'
export const KindChooser = defineAsyncComponent(() => import('./tasks/KindChooser.vue'))
export const PlaceFields = defineAsyncComponent(() => import('./tasks/PlaceFields.vue'))
/** The inputs of a session alone. */
export const SessionFields = defineAsyncComponent(() => import('./tasks/SessionFields.vue'))
export const TaskFields = defineAsyncComponent(() => import('./tasks/TaskFields.vue'))
export { weeksText } from './weeksText'
