import { monthsAfter } from '@/both/days'
import { dayAfter, today } from '@/core/helpers/days'
import { t } from '@/i18n'
import { firstOfMonth, lastOfMonth } from './month'
import type { DayRange } from './typedDays'

export interface NamedRange {
  label: string
  range: DayRange
}

/** The ranges that a `DateRangePicker` offers by default. */
export const defaultRanges = (): NamedRange[] => {
  const now = today()
  const lastMonth = monthsAfter(now, -1)
  return [
    { label: t('kit.picker.TODAY'), range: { start: now, end: now } },
    { label: t('kit.picker.LAST7DAYS'), range: { start: dayAfter(now, -6), end: now } },
    { label: t('kit.picker.LAST30DAYS'), range: { start: dayAfter(now, -29), end: now } },
    { label: t('kit.picker.THISMONTH'), range: { start: firstOfMonth(now), end: lastOfMonth(now) } },
    {
      label: t('kit.picker.LASTMONTH'),
      range: { start: firstOfMonth(lastMonth), end: lastOfMonth(lastMonth) },
    },
  ]
}
