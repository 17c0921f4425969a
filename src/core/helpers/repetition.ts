import { addDays, atNoon, type Day } from './days'

/** By the number of the weekday, from 0 for Sunday; whatever is not true is not chosen. */
export type WeekDays = readonly (boolean | null | undefined)[]

/** A weekly rule, with its numbers as typed. */
export interface Repetition {
  repeats: boolean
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

const chosen = (weekDays: WeekDays) => weekDays.flatMap((isChosen, number) => (isChosen ? number : []))
const firstOnOrAfter = (start: Date, weekDay: number) => addDays(start, (weekDay - start.getDay() + 7) % 7)
const isIn = (dates: readonly Date[], date: Date) => dates.some(other => other.getTime() === date.getTime())

/** The start, then so many dates of each chosen weekday, some weeks apart. */
export const getArrayDatesRepetition = (
  eachWeeks: number | string,
  forWeeks: number | string,
  weekDays: WeekDays,
  start: Date,
) => {
  const dates = [start]
  for (const weekDay of chosen(weekDays)) {
    const first = firstOnOrAfter(start, weekDay)
    if (!isIn(dates, first)) dates.push(first)
    for (let week = 1; week < Number(forWeeks); week++)
      dates.push(addDays(first, 7 * Number(eachWeeks) * week))
  }
  return dates
}

/** The chosen weekdays up to a day, some weeks apart; with `addDay` that day belongs to them. */
export const getArrayDatesRepetitionToDateSkipWeeks = ({
  weekDaysArray,
  fromDateObject,
  eachWeeksSelect,
  toDateObject,
  addDay = true,
}: {
  weekDaysArray: WeekDays
  fromDateObject: Date
  eachWeeksSelect: number | string
  toDateObject: Day
  addDay?: boolean
}) => {
  const limit = atNoon(toDateObject)
  limit.setHours(addDay ? 24 : 0, 0, 0, 0)
  const step = 7 * Math.max(1, Number(eachWeeksSelect))
  const dates: Date[] = []
  for (const weekDay of chosen(weekDaysArray)) {
    const first = firstOnOrAfter(fromDateObject, weekDay)
    for (let date = first, days = 0; date < limit; date = addDays(first, (days += step))) dates.push(date)
  }
  return dates
}

/** All dates of an item that begins at `start`; itself alone when nothing is repeated. */
export const datesOf = (
  { repeats, weekDays, everyWeeks, end, forWeeks, until }: Repetition,
  start: Date,
  { withLastDay }: { withLastDay: boolean },
) => {
  if (!repeats) return [start]
  if (end === 'weeksNumber') return getArrayDatesRepetition(everyWeeks, forWeeks, weekDays, start)
  return getArrayDatesRepetitionToDateSkipWeeks({
    weekDaysArray: weekDays,
    fromDateObject: start,
    eachWeeksSelect: everyWeeks,
    toDateObject: until!,
    addDay: withLastDay,
  })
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
