import { loadLater } from '../layout'

export type { CalendarEntry, CalendarView, Move, Stretch } from './entries'
export { default as DayListDialog } from './DayListDialog.vue'
export { default as DayMark } from './DayMark.vue'
export { default as MonthCalendar } from './MonthCalendar.vue'
export { periodOf } from './period'

const load = () => import('./Calendar.vue')
/** Loaded with the first screen that shows one. */
export const Calendar = loadLater(load)
/** Has it come beside the screen, in place of after it. */
export const fetchCalendar = () => void load().catch(() => {})
