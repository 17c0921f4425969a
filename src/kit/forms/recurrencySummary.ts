import { formatDayInText, formatShortDay, formatWeekday, inSentence } from '@/core/helpers/dateTime'
import { atNoon, today, weekOf, type Day } from '@/core/helpers/days'
import type { Repetition } from '@/core/helpers/repetition'
import { currentLanguage, t } from '@/i18n'

/** Lists the names of the selected weekdays, beginning with Monday. */
const daysText = (weekDays: readonly boolean[]) => {
  const names = weekOf(today())
    .filter(day => weekDays[atNoon(day).getDay()])
    .map(day => inSentence(formatWeekday(day)))
  return new Intl.ListFormat(currentLanguage.value).format(names)
}
const intervalText = (count: number) =>
  count === 1 ? t('createEventFlow.EVERYWEEK') : t('createEventFlow.EVERYWEEKS', { count })
const countText = (count: number, weekDays: readonly boolean[]) => {
  if (count === 1) return t('createEventFlow.ONCE')
  const isOneDay = weekDays.filter(Boolean).length === 1
  return t(isOneDay ? 'createEventFlow.TIMES' : 'createEventFlow.TIMESEACH', { count })
}

/**
 * Describes a weekly rule in a sentence. Returns no text while the rule is incomplete. If `start` is on none of the
 * selected weekdays, it is an additional date of the series, and the sentence names it.
 */
export const recurrencySummary = (
  { repeats, weekDays, everyWeeks, end, forWeeks, until }: Repetition,
  start?: Day,
) => {
  const numWeeks = Number(everyWeeks)
  if (!repeats || !weekDays.some(Boolean) || !(numWeeks > 0)) return ''
  const rule = { days: daysText(weekDays), numWeeks: intervalText(numWeeks) }
  if (end === 'concreteDay')
    return (
      until && t('createEventFlow.RECURRENCYSUMMARYCONCRETEDAY', { ...rule, endDate: formatShortDay(until) })
    )
  const count = Number(forWeeks)
  if (!(count > 0)) return ''
  const series = { ...rule, duringWeeks: countText(count, weekDays) }
  return start && !weekDays[atNoon(start).getDay()]
    ? t('createEventFlow.FROMFIRSTDAY', { ...series, day: formatDayInText(start) })
    : t('createEventFlow.RECURRENCYSUMMARYNUMWEEKS', series)
}
