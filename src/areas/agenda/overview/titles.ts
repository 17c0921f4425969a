import {
  formatDateMonthString,
  formatTextTwoDigitDayMonthShort,
  formatTextTwoDigitDayMonthYearShort,
} from '@/core/helpers/dateTime'
import { addDays, dayOf } from '@/core/helpers/days'
import type { CalendarView } from '@/kit/calendar'

interface Period {
  start: Date
  /** The first moment after it. */
  end: Date
}
const twoDigits = (date: Date) => String(date.getDate()).padStart(2, '0')

/** "08 - 14 Jan 24", and no more of the first day than the last one leaves open. */
const rangeOf = ({ start, end }: Period) => {
  const last = addDays(end, -1)
  const isSameYear = start.getFullYear() === last.getFullYear()
  const isSameMonth = isSameYear && start.getMonth() === last.getMonth()
  const short = isSameYear ? formatTextTwoDigitDayMonthShort : formatTextTwoDigitDayMonthYearShort
  return `${isSameMonth ? twoDigits(start) : short(start)} - ${formatTextTwoDigitDayMonthYearShort(last)}`
}

const monthsOf = ({ start, end }: Period) => {
  const months = [start, addDays(end, -1)].map(date => formatDateMonthString(dayOf(date)))
  return [...new Set(months)].join(' – ')
}

/** Names what the agenda shows. Phones show a part of a week, and say here which one it is. */
export const titleOfPeriod = (period: Period, view: CalendarView, isPhone: boolean) =>
  view === 'list' || (isPhone && view === 'week') ? rangeOf(period) : monthsOf(period)
