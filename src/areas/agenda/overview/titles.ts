import { formatDayAndMonth, formatMonth } from '@/core/helpers/dateTime'
import { addDays } from '@/core/helpers/days'
import type { CalendarView } from '@/kit/calendar'

interface Period {
  start: Date
  /** Exclusive: the start of the next period. */
  end: Date
}

/** Returns a title such as "21 – 27 Dec 2026". Phones leave out the year. */
const titleOfWeek = (first: Date, last: Date, isPhone: boolean) => {
  const years = [first, last].map(date => (isPhone ? '' : ` ${date.getFullYear()}`))
  const end = formatDayAndMonth(last) + years[1]
  if (first.getMonth() === last.getMonth()) return `${first.getDate()} – ${end}`
  return `${formatDayAndMonth(first)}${years[0] === years[1] ? '' : years[0]} – ${end}`
}

/** Returns the heading of the agenda. */
export const titleOfPeriod = ({ start, end }: Period, view: CalendarView, isPhone: boolean) =>
  view === 'week' || view === 'list' ? titleOfWeek(start, addDays(end, -1), isPhone) : formatMonth(start)
