import { loadLater } from '../layout/loadLater'

const load = () => import('./Calendar.vue')
/** The component in `Calendar.vue`. Its code is loaded when the first calendar is shown. */
export const Calendar = loadLater(load)
/** Starts to load the code of `Calendar` early, while the code of the screen is still loading. */
export const fetchCalendar = () => void load().catch(() => {})
