import { loadLater } from '../layout/loadLater'

const load = () => import('./Calendar.vue')
/** Loaded with the first screen that shows one. */
export const Calendar = loadLater(load)
/** Has it come beside the screen, in place of after it. */
export const fetchCalendar = () => void load().catch(() => {})
