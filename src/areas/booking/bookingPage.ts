/** The state of the page on which clients book: its tab, its filter, and whether it shows a single day. */
import type { BookableFilter } from '@/both/contract/booking'
import { sessionKey } from '@/core/session'
import { selectedDay } from '@/frame/selectedDay'

// These values are kept while the client opens a session, so that the list is unchanged afterwards.
export const appointments = sessionKey('appointments', { default: false })
export const myReservations = sessionKey('myReservations', { default: false })
export const byDateSelected = sessionKey('byDateSelected', { default: false })
export const setSelectedFilterSessions = sessionKey<BookableFilter>('setSelectedFilterSessions')
export const SESSIONS_PER_PAGE = 10
export const sessionsLimit = sessionKey('sessionsLimit', { default: SESSIONS_PER_PAGE })

export type BookingTab = 'sessions' | 'bookings' | 'appointments'

/** Selects a tab, and clears the filter. */
export const showTab = (tab: BookingTab) => {
  appointments.set(tab === 'appointments')
  myReservations.set(tab === 'bookings')
  setSelectedFilterSessions.clear()
  sessionsLimit.clear()
}

/** Resets the page when the client leaves it. Only the tab with the appointment offers stays selected. */
export const resetBookingPage = () => {
  showTab(appointments.value ? 'appointments' : 'sessions')
  byDateSelected.clear()
  selectedDay.clear()
}
