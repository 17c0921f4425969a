import { defineAsyncComponent } from 'vue'

export const BookingFields = defineAsyncComponent(() => import('./BookingFields.vue'))
export {
  audienceOf,
  bookableFaults,
  isBookable,
  NOT_BOOKABLE,
  termsOf,
  usePlaces,
  type Bookable,
} from './bookable'
export const SessionBasics = defineAsyncComponent(() => import('./SessionBasics.vue'))
export const SessionDayRows = defineAsyncComponent(() => import('./SessionDayRows.vue'))
export { memberWith, shownCalendars, team } from './calendars'
export { generateEventElementBySession, type AgendaEntry, type AgendaFace } from './entries'
export { BUILT_IN_IMAGES, linkOfEventImage } from './eventImages'
export { agendaItem, byTime, endOf, isAllDay, timeOf, titleOf, type AgendaItemRef } from './agendaItem'
export { tagChoices } from './filterOptions'
export { editAgendaItem } from './items/edited'
export const ItemLine = defineAsyncComponent(() => import('./ItemLine.vue'))
export const ItemOwner = defineAsyncComponent(() => import('./items/ItemOwner.vue'))
export const PossibleClients = defineAsyncComponent(() => import('./items/PossibleClients.vue'))
export { iconOf } from './kinds'
export { canManage } from './moving'
export { endVisitElsewhere, showOnAgenda } from './opening'
export {
  forgetMarkedTime,
  openAgendaItem,
  openedItem,
  openEventImage,
  openNewItem,
  openNewSession,
  openParticipants,
  selectedAllDay,
  selectedDate,
  selectedEnd,
  selectedHour,
} from './openers'
export const OwnerField = defineAsyncComponent(() => import('./OwnerField.vue'))
export { sentParticipants } from './participants'
export { removeItem } from './removing'
export { createSession, moveSession, newSeriesId, timeZone } from './sessions'
export { monthsOf } from './sessionsList'
export const MeetingAccount = defineAsyncComponent(() => import('./MeetingAccount.vue'))
