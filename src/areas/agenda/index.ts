import { defineAsyncComponent } from 'vue'

export const BookingFields = defineAsyncComponent(() => import('./sessions/BookingFields.vue'))
export { NOT_BOOKABLE, type Bookable } from './sessions/bookable'
export const SessionBasics = defineAsyncComponent(() => import('./sessions/SessionBasics.vue'))
export const SessionDayRows = defineAsyncComponent(() => import('./sessions/SessionDayRows.vue'))
export { memberWith, shownCalendars } from './calendars'
export { kindOptions } from './filter/filterOptions'
export { clientsWithoutMailText, expectingClients, tellsClients } from './items/clientsWithoutMail'
export { lostPlacesText, cancellationQuestion } from './items/booking'
export { linkOfEventImage } from './items/eventImages'
export { byTime, isAllDay } from './agendaItem'
export { editAgendaItem } from './items/editAgendaItem'
export const CoverField = defineAsyncComponent(() => import('./items/CoverField.vue'))
export const ItemLine = defineAsyncComponent(() => import('./ItemLine.vue'))
export const ItemOwner = defineAsyncComponent(() => import('./items/ItemOwner.vue'))
export const PossibleClients = defineAsyncComponent(() => import('./items/PossibleClients.vue'))
export const UnpaidSessions = defineAsyncComponent(() => import('./items/UnpaidSessions.vue'))
export { canManage } from './moving/moving'
export { openAgendaItem, openEventImage, openNewItem, openParticipants } from './openers'
export { sentParticipants } from './participants/participants'
export { createSessions, moveSession, timeZone } from './sessions/sessions'
export { monthsOf } from './sessions/sessionsList'
export const MeetingAccount = defineAsyncComponent(() => import('./sessions/MeetingAccount.vue'))
