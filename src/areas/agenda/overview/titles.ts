import { formatMonth, formatPeriod } from '@/core/helpers/dateTime'
import { addDays } from '@/core/helpers/days'
import type { CalendarView } from '@/kit/calendar'

interface Period {
  start: Date
  /** The first moment after it. */
  end: Date
}

const monthsOf = ({ start, end }: Period) =>
  [...new Set([start, addDays(end, -1)].map(formatMonth))].join(' – ')

/** Names what the agenda shows. Phones show a part of a week, and say here which one it is. */
export const titleOfPeriod = (period: Period, view: CalendarView, isPhone: boolean) =>
  view === 'list' || (isPhone && view === 'week')
    ? formatPeriod(period.start, addDays(period.end, -1))
    : monthsOf(period)
