import { addDays, dayAfter, startOfDay, type Day } from './days'

/** A rule for weekly repetition. Its numbers are texts, as the user has typed them. */
export interface Repetition {
  repeats: boolean
  /** One value for each weekday, beginning with Sunday. */
  weekDays: boolean[]
  everyWeeks: string
  /** Whether the series ends after a number of weeks, or on a day. */
  end: 'weeksNumber' | 'concreteDay'
  forWeeks: string
  until?: Day
}

export const NO_REPETITION: Repetition = {
  repeats: false,
  weekDays: [],
  everyWeeks: '1',
  end: 'weeksNumber',
  forWeeks: '1',
}

/** Returns the first date of each chosen weekday, from `start` on. */
const firstDates = ({ weekDays }: Repetition, start: Date) =>
  weekDays.flatMap((isChosen, number) => (isChosen ? addDays(start, (number - start.getDay() + 7) % 7) : []))

const datesForWeeks = (rule: Repetition, start: Date) => {
  const weeks = Array.from({ length: Number(rule.forWeeks) }, (_, week) => week * Number(rule.everyWeeks))
  const dates = firstDates(rule, start).flatMap(first => weeks.map(week => addDays(first, 7 * week)))
  // The start is part of the series even if its weekday is not chosen.
  return [start, ...dates.filter(date => +date !== +start)]
}

const until = (end: Date, rule: Repetition, start: Date) => {
  const step = 7 * Math.max(1, Number(rule.everyWeeks))
  return firstDates(rule, start).flatMap(first => {
    const dates: Date[] = []
    for (let date = first; date < end; date = addDays(first, step * dates.length)) dates.push(date)
    return dates
  })
}

/**
 * Returns all dates of a series that begins at `start`, or only `start` if nothing is repeated. `withLastDay` decides
 * whether the day `until` is part of the series.
 */
export const datesOf = (rule: Repetition, start: Date, { withLastDay }: { withLastDay: boolean }) => {
  if (!rule.repeats) return [start]
  if (rule.end === 'weeksNumber') return datesForWeeks(rule, start)
  return until(startOfDay(withLastDay ? dayAfter(rule.until!) : rule.until!), rule, start)
}

const isCount = (text: string) => /^[1-9]\d*$/.test(text.trim())

/** Returns the fields that the user must correct, each with the value `true`. */
export const faultsOf = (
  { repeats, weekDays, everyWeeks, end, forWeeks, until }: Repetition,
  start: Day | undefined,
) => {
  if (!repeats) return {}
  return {
    weekDays: !weekDays.some(Boolean),
    everyWeeks: !isCount(everyWeeks),
    forWeeks: end === 'weeksNumber' && !isCount(forWeeks),
    until: end === 'concreteDay' && (!until || (!!start && until <= start)),
  }
}
