import { defineAsyncComponent } from 'vue'

export type { CalendarEntry, CalendarView, Move, Stretch } from './entries'
export { default as DayListDialog } from './DayListDialog.vue'
/** Loaded with the first screen that shows one. */
export const Calendar = defineAsyncComponent(() => import('./Calendar.vue'))
