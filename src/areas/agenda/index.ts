import { defineAsyncComponent } from 'vue'

export const AgendaNavBar = defineAsyncComponent(() => import('./agendaNavBar.vue'))
export { generateEventElementBySession, type AgendaEntry, type AgendaFace } from './entries'
export { agendaItem, endOf, isAllDay, titleOf, type AgendaItemRef } from './items'
export { BUILT_IN_IMAGES, linkOfEventImage } from './eventImages'
export {
  openAgendaItem,
  openEventImage,
  openNewItem,
  openNewSession,
  openParticipants,
  selectedDate,
  selectedHour,
} from './openers'
export { sentParticipants } from './participants'
export { createSession, moveSession, newSeriesId } from './sessions'
