import { shallowRef } from 'vue'
import type { LiveSession } from '@/both/contract/liveSessions'
import { dayAfter, dayOf, today, type Day } from '@/core/helpers/days'
import { sessionKey } from '@/core/session'
import { ownCalendar } from '../calendars'
import { noAnswers, type SessionAnswers } from '../filter/filter'

export const dateForStartSessions = sessionKey<Day>('dateForStartSessions')
export const dateForEndSessions = sessionKey<Day>('dateForEndSessions')

/** What the list of sessions is narrowed to, and whose calendars it shows; the own one while nobody is chosen. */
export const sessionAnswers = shallowRef<SessionAnswers>(noAnswers())
export const selectProfFiltersForDates = sessionKey<string[]>('selectProfFiltersForDates')

/** Whoever puts a session in a colleague's hands still finds it in the list. */
export const listAlso = (owner: string) => {
  const chosen = selectProfFiltersForDates.value ?? ownCalendar.value
  if (!chosen.includes(owner)) selectProfFiltersForDates.set([...chosen, owner])
}

/** The first and the last day of the list. */
export const listedDays = () => {
  const start = dateForStartSessions.value ?? today()
  return { start, end: dateForEndSessions.value ?? dayAfter(start, 30) }
}

/** The last day stays where it is shown, unless the first one is chosen behind it. */
export const listFrom = (day: Day) => {
  const { end } = listedDays()
  dateForEndSessions.set(day <= end ? end : undefined)
  dateForStartSessions.set(day)
}

/** Lists a session that was just made as well, whatever days, calendars and filter were chosen before. */
export const listNew = (day: Day, owner: string) => {
  const { start, end } = listedDays()
  if (day < start) listFrom(day)
  if (day > end) dateForEndSessions.set(day)
  sessionAnswers.value = noAnswers()
  listAlso(owner)
}

export interface SessionDay {
  day: Day
  liveSessions: LiveSession[]
}
export interface SessionMonth {
  /** Its first day with a session. */
  first: Day
  days: SessionDay[]
}

/** The days that have sessions, by their months; the same month of another year is another one. */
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
