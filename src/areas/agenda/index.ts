import { defineAsyncComponent } from 'vue'

export const AgendaNavBar = defineAsyncComponent(() => import('./agendaNavBar.vue'))
export { generateEventElementBySession, type AgendaEntry, type AgendaFace } from './entries'
export { agendaItem, endOf, isAllDay, titleOf, type AgendaItemRef } from './items'
export { openAgendaItem } from './openers'
export { createSession, moveSession, newSeriesId } from './sessions'
