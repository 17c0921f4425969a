import { addDays, dayAfter, startOfDay, type Day } from './days'

/** A weekly rule, with its numbers as typed. */
export interface Repetition {
  repeats: boolean
  /** From Sunday. */
  weekDays: boolean[]
  everyWeeks: string
  /** Whether it lasts a number of weeks, or until a day. */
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

/** The first date of each chosen weekday. */
const firstDates = ({ weekDays }: Repetition, start: Date) =>
  weekDays.flatMap((isChosen, number) => (isChosen ? addDays(start, (number - start.getDay() + 7) % 7) : []))

const forSomeWeeks = (rule: Repetition, start: Date) => {
  const weeks = Array.from({ length: Number(rule.forWeeks) }, (_, week) => week * Number(rule.everyWeeks))
  const dates = firstDates(rule, start).flatMap(first => weeks.map(week => addDays(first, 7 * week)))
  // It counts also where it is on another weekday.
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

/** All dates of an item that begins at `start`; itself alone when nothing is repeated. */
export const datesOf = (rule: Repetition, start: Date, { withLastDay }: { withLastDay: boolean }) => {
  if (!rule.repeats) return [start]
  if (rule.end === 'weeksNumber') return forSomeWeeks(rule, start)
  return until(startOfDay(withLastDay ? dayAfter(rule.until!) : rule.until!), rule, start)
}

const isCount = (text: string) => /^[1-9]\d*$/.test(text.trim())

/** What keeps the rule from being used. */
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
