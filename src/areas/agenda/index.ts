import { defineAsyncComponent } from 'vue'

export const BookingFields = defineAsyncComponent(() => import('./sessions/BookingFields.vue'))
export {
  audienceOf,
  bookableFaults,
  isBookable,
  NOT_BOOKABLE,
  termsOf,
  mayGoUnpaid,
  usePlaces,
  type Bookable,
} from './sessions/bookable'
export const SessionBasics = defineAsyncComponent(() => import('./sessions/SessionBasics.vue'))
export const SessionDayRows = defineAsyncComponent(() => import('./sessions/SessionDayRows.vue'))
export { memberWith, shownCalendars, team } from './calendars'
export { linkOfEventImage } from './items/eventImages'
export { agendaItem, byTime, endOf, isAllDay, timeOf, titleOf, type AgendaItemRef } from './agendaItem'
export { editAgendaItem } from './items/edited'
export const ItemLine = defineAsyncComponent(() => import('./ItemLine.vue'))
export const ItemOwner = defineAsyncComponent(() => import('./items/ItemOwner.vue'))
export const PossibleClients = defineAsyncComponent(() => import('./items/PossibleClients.vue'))
export const UnpaidSessions = defineAsyncComponent(() => import('./items/UnpaidSessions.vue'))
export { iconOf } from './kinds'
export { canManage } from './moving/moving'
export const MoveButton = defineAsyncComponent(() => import('./moving/MoveButton.vue'))
export { endVisitElsewhere, showOnAgenda } from './overview/opening'
export {
  forgetMarkedTime,
  openAgendaItem,
  openedItem,
  openEventImage,
  openNewItem,
  openParticipants,
  selectedAllDay,
  selectedDate,
  selectedEnd,
  selectedHour,
} from './openers'
export const OwnerField = defineAsyncComponent(() => import('./OwnerField.vue'))
export { sentParticipants } from './participants/participants'
export { removeItem } from './moving/removing'
export { createSessions, moveSession, timeZone } from './sessions/sessions'
export { monthsOf } from './sessions/sessionsList'
export const MeetingAccount = defineAsyncComponent(() => import('./sessions/MeetingAccount.vue'))
