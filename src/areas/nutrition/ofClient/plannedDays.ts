import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import { daysBetween } from '@/both/days'
import { DAY_LETTERS } from '@/both/repeatedDays'
import { formatPeriod, formatShortDay } from '@/core/helpers/dateTime'
import { plannedDay, today, type Day } from '@/core/helpers/days'
import { formatDaysInText, translateRepeatDays } from '@/core/helpers/repeatedDays'
import { t } from '@/i18n'

/** An entry in the list of planned days: a single day, or all days of a series. */
export interface PlannedDays {
  event: CalEventNutrition
  first: Day
  last: Day
  everyWeeks: number
}

/**
 * Returns the number of weeks from one repetition of a series to the next. This number is not stored. Uses the smallest
 * distance between two days with the same weekday, because single days may have been removed from the calendar. `days`
 * must be sorted.
 */
const weeksBetweenRepetitions = (days: readonly Day[]) => {
  const distances = days.flatMap((day, at) => {
    const next = days.slice(at + 1).find(later => daysBetween(day, later) % 7 === 0)
    return next ? daysBetween(day, next) / 7 : []
  })
  return distances.length ? Math.min(...distances) : 1
}

/**
 * Returns the days for which a plan is planned, with one entry for each series, the earliest first. Leaves out single
 * days and series that are over.
 */
export const plannedFor = (planId: string, events: readonly CalEventNutrition[]) => {
  const eventsBySeries = new Map<string, CalEventNutrition[]>()
  for (const event of events.filter(({ nutritionPlanId }) => nutritionPlanId === planId)) {
    const seriesId = event.repeatNutrition || event._id
    eventsBySeries.set(seriesId, [...(eventsBySeries.get(seriesId) ?? []), event])
  }
  return [...eventsBySeries.values()]
    .map((seriesEvents): PlannedDays => {
      const days = seriesEvents.map(plannedDay).toSorted()
      return {
        event: seriesEvents[0]!,
        first: days[0]!,
        last: days.at(-1)!,
        everyWeeks: weeksBetweenRepetitions(days),
      }
    })
    .filter(({ last }) => last >= today())
    .toSorted((one, other) => one.first.localeCompare(other.first))
}

const repetitionText = ({ everyWeeks }: PlannedDays) =>
  everyWeeks > 1 ? `, ${t('createEventFlow.EVERYWEEKS', { count: everyWeeks })}` : ''

/** Returns a text such as "Lunes, miércoles, cada 2 semanas: 01/01/2025 – 29/01/2025", or the date of a single day. */
export const daysText = (planned: PlannedDays) => {
  const { event, first, last } = planned
  if (!event.daysRepeat) return formatShortDay(first)
  const names = t('clients.clientside.nutrition.SCHEDULEDDAYS').split(',')
  const letters = event.daysRepeat.split(' ')[0]!.split(',')
  const weekDays = letters.map(letter => names[DAY_LETTERS.indexOf(letter)] ?? '').join(',')
  return `${formatDaysInText(weekDays)}${repetitionText(planned)}: ${formatPeriod(first, last)}`
}

const MAX_SHOWN = 3
/** Returns a summary in one line: the first three entries of `planned`, and the number of further entries. */
export const summaryOf = (planned: readonly PlannedDays[]) => {
  const texts = planned.map(days =>
    days.event.daysRepeat
      ? formatDaysInText(translateRepeatDays(days.event.daysRepeat)) + repetitionText(days)
      : formatShortDay(days.first),
  )
  const rest = texts.length - MAX_SHOWN
  return [
    ...texts.slice(0, MAX_SHOWN),
    ...(rest > 0 ? [t('clients.clientside.nutrition.MORE', { count: rest })] : []),
  ].join(' · ')
}
