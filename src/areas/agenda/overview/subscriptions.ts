import type { AgendaKind } from '@/both/agendaKinds'
import { subscribe } from '@/core/connection'
import { today } from '@/core/helpers/days'
import { professional } from '@/core/whoAmI'
import type { Period } from '@/kit/calendar'
import { fetchCalendar } from '@/kit/calendar/calendar'
import { periodOf } from '@/kit/calendar/period'
import { agendaModeView, shownCalendars } from '../calendars'

const PUBLICATIONS = {
  liveSession: 'allLiveSessionsByMonth',
  calEventProf: 'allCalEventsProfByMonth',
  reminder: 'allRemindersProfByMonth',
  privateEvent: 'allPrivateEventsProfByMonth',
} as const
const KINDS = Object.keys(PUBLICATIONS) as AgendaKind[]

/** Subscribes to all kinds of items of the chosen calendars. Waits until the data of the user is loaded. */
export const subscribeKinds = (period: () => Period) => {
  const subscriptionArgs = (): [Date, Date, string[]] | undefined =>
    professional.value && [period().start, period().end, [...shownCalendars.value]]
  subscribe('getAllSessionTypes')
  return KINDS.map(type => ({ type, rows: subscribe(PUBLICATIONS[type], subscriptionArgs) }))
}

export const currentView = () => agendaModeView.value ?? 'week'

/** Loads the code of the calendar and the data of the agenda while the page itself is still loading. */
export const preloadAgenda = () => {
  fetchCalendar()
  subscribeKinds(() => periodOf(currentView(), today()))
}
