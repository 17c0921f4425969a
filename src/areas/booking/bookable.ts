import type { BookableFilter } from '@/both/contract/booking'
import { sessionKey } from '@/core/session'
import { selectedDay } from '@/frame/selectedDay'

// Whoever comes back from a session finds the list as it was left.
export const appointments = sessionKey('appointments', { default: false })
export const myReservations = sessionKey('myReservations', { default: false })
export const byDateSelected = sessionKey('byDateSelected', { default: false })
export const setSelectedFilterSessions = sessionKey<BookableFilter>('setSelectedFilterSessions')
export const FIRST_SESSIONS = 10
export const sessionsLimit = sessionKey('sessionsLimit', { default: FIRST_SESSIONS })

export type BookingTab = 'sessions' | 'bookings' | 'appointments'

/** Each tab starts without a filter. */
export const showTab = (tab: BookingTab) => {
  appointments.set(tab === 'appointments')
  myReservations.set(tab === 'bookings')
  setSelectedFilterSessions.clear()
  sessionsLimit.clear()
}

/** Whoever leaves the offers of hours finds them again; the list of sessions starts anew. */
export const startAnew = () => {
  showTab(appointments.value ? 'appointments' : 'sessions')
  byDateSelected.clear()
  selectedDay.clear()
}
