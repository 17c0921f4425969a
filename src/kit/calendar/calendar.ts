import { loadLater } from '../layout/loadLater'

const load = () => import('./Calendar.vue')
/** `Calendar.vue`. Its code is loaded when the first calendar is shown. */
export const Calendar = loadLater(load)
/** Starts to load the calendar's code early, at the same time as that of the screen. */
export const fetchCalendar = () => void load().catch(() => {})
