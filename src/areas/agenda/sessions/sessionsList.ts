/**
 * The days, calendars and filter of the list of sessions. After a new session is saved, the forms change these values,
 * so that the session is visible in the list.
 */
import { shallowRef } from 'vue'
import type { LiveSession } from '@/both/contract/liveSessions'
import { dayAfter, dayOf, today, type Day } from '@/core/helpers/days'
import { sessionKey } from '@/core/session'
import { ownCalendar } from '../calendars'
import { noAnswers, type SessionAnswers } from '../filter/sessionFilter'

export const dateForStartSessions = sessionKey<Day>('dateForStartSessions')
export const dateForEndSessions = sessionKey<Day>('dateForEndSessions')

/** The filter of the list of sessions. */
export const sessionAnswers = shallowRef<SessionAnswers>(noAnswers())
/** The ids of the team members whose sessions are listed. Undefined: only the user's own sessions. */
export const selectProfFiltersForDates = sessionKey<string[]>('selectProfFiltersForDates')

/** Adds a calendar to the list, so that a session of another team member is visible. */
export const addCalendarToList = (owner: string) => {
  const chosen = selectProfFiltersForDates.value ?? ownCalendar.value
  if (!chosen.includes(owner)) selectProfFiltersForDates.set([...chosen, owner])
}

/** Returns the first and the last day of the list. Default: 30 days from today. */
export const listedDays = () => {
  const start = dateForStartSessions.value ?? today()
  return { start, end: dateForEndSessions.value ?? dayAfter(start, 30) }
}

/**
 * Changes the first day, and keeps the last day. If the last day would be before the first day, resets the last day to
 * its default.
 */
export const setFirstDay = (day: Day) => {
  const { end } = listedDays()
  dateForEndSessions.set(day <= end ? end : undefined)
  dateForStartSessions.set(day)
}

/** Makes a new session visible in the list: extends the days, adds the calendar and clears the filter. */
export const showNewSessionInList = (day: Day, owner: string) => {
  const { start, end } = listedDays()
  if (day < start) setFirstDay(day)
  if (day > end) dateForEndSessions.set(day)
  sessionAnswers.value = noAnswers()
  addCalendarToList(owner)
}

export interface SessionDay {
  day: Day
  liveSessions: LiveSession[]
}
export interface SessionMonth {
  /** The first day of this month that has a session. */
  first: Day
  days: SessionDay[]
}

/** Groups sessions by month and day. */
export const monthsOf = (sessions: readonly LiveSession[]) => {
  const months: SessionMonth[] = []
  for (const session of [...sessions].sort((one, other) => one.date.getTime() - other.date.getTime())) {
    const day = dayOf(session.date)
    if (months.at(-1)?.first.slice(0, 7) !== day.slice(0, 7)) months.push({ first: day, days: [] })
    const { days } = months.at(-1)!
    if (days.at(-1)?.day !== day) days.push({ day, liveSessions: [] })
    days.at(-1)!.liveSessions.push(session)
  }
  return months
}
