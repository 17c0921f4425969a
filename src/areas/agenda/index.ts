import { defineAsyncComponent } from 'vue'

export const AgendaNavBar = defineAsyncComponent(() => import('./agendaNavBar.vue'))
export { createSession, moveSession, newSeriesId } from './sessions'
