import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import { DAY_LETTERS } from '@/both/repeatedDays'
import { formatPeriod, formatShortDay } from '@/core/helpers/dateTime'
import { plannedDay, today, type Day } from '@/core/helpers/days'
import { inLine, translateRepeatDays } from '@/core/helpers/repeatedDays'
import { t } from '@/i18n'

/** A single day, or all days of a series. */
export interface PlannedDays {
  event: CalEventNutrition
  first: Day
  last: Day
}

/** What of the calendar is still to come for a plan, one entry for each series, the nearest first. */
export const plannedFor = (planId: string, events: readonly CalEventNutrition[]) => {
  const byDeed = new Map<string, CalEventNutrition[]>()
  for (const event of events.filter(({ nutritionPlanId }) => nutritionPlanId === planId)) {
    const deed = event.repeatNutrition || event._id
    byDeed.set(deed, [...(byDeed.get(deed) ?? []), event])
  }
  return [...byDeed.values()]
    .map((ofDeed): PlannedDays => {
      const days = ofDeed.map(plannedDay).toSorted()
      return { event: ofDeed[0]!, first: days[0]!, last: days.at(-1)! }
    })
    .filter(({ last }) => last >= today())
    .toSorted((one, other) => one.first.localeCompare(other.first))
}

/** "Lunes, miércoles: 01/01/2025 – 29/01/2025", or a single day. */
export const daysText = ({ event, first, last }: PlannedDays) => {
  if (!event.daysRepeat) return formatShortDay(first)
  const names = t('clients.clientside.nutrition.SCHEDULEDDAYS').split(',')
  const letters = event.daysRepeat.split(' ')[0]!.split(',')
  const weekDays = letters.map(letter => names[DAY_LETTERS.indexOf(letter)] ?? '').join(',')
  return `${inLine(weekDays)}: ${formatPeriod(first, last)}`
}

const SHOWN = 3
/** On one line; what is too much for it is counted. */
export const summaryOf = (planned: readonly PlannedDays[]) => {
  const texts = planned.map(days =>
    days.event.daysRepeat ? inLine(translateRepeatDays(days.event.daysRepeat)) : formatShortDay(days.first),
  )
  const rest = texts.length - SHOWN
  return [
    ...texts.slice(0, SHOWN),
    ...(rest > 0 ? [t('clients.clientside.nutrition.MORE', { count: rest })] : []),
  ].join(' · ')
}
