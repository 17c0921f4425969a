/** Reads and writes dates and ranges that are typed as text, for `DatePicker` and `DateRangePicker`. */
import { ref, watch, type Ref } from 'vue'
import { FIRST_DAY, LAST_DAY } from '@/both/bounds'
import { formatShortDay } from '@/core/helpers/dateTime'
import { dayOf, isDay, type Day } from '@/core/helpers/days'

export interface DayRange {
  start: Day
  end: Day
}

export const rangeText = (range?: DayRange) =>
  range ? `${formatShortDay(range.start)} – ${formatShortDay(range.end)}` : ''

/**
 * Returns the year with four digits. Two digits mean a year up to 20 years from now, or else a year of the last
 * century.
 */
const fullYear = (digits: string) => {
  const year = Number(digits)
  if (digits.length === 4) return year
  return year <= (new Date().getFullYear() % 100) + 20 ? 2000 + year : 1900 + year
}

/** Matches day, month and year in this order, with separators between all three, or as six or eight digits. */
const DAY = /^(?=\d{6}$|\d{8}$|\d+\D+\d+\D+\d+$)(\d{1,2})[\s/.-]*(\d{1,2})[\s/.-]*(\d{4}|\d{2})$/
/** Returns whether the text looks like a date. The date itself may not exist, such as 31/02/2027. */
export const isWrittenAsDay = (text: string) => DAY.test(text.trim())
/** Reads a date, also without separators, such as 050327. Returns undefined if the text is not a date. */
export const parseDay = (text: string): Day | undefined => {
  // Browsers fill in birthdays in the format of `Day`, such as 1985-12-24.
  if (isDay(text)) return text
  const parts = DAY.exec(text.trim())
  if (!parts) return undefined
  const [day, month, year] = [Number(parts[1]), Number(parts[2]), fullYear(parts[3]!)]
  const date = new Date(year, month - 1, day, 12)
  return date.getMonth() === month - 1 && date.getDate() === day ? dayOf(date) : undefined
}

/** Reads two dates in any order. A single date is a range of one day. Returns undefined for other texts. */
export const parseRange = (text: string): DayRange | undefined => {
  const days = text.match(/\d{1,2}([/.-])\d{1,2}\1\d{2,4}|\d+/g)?.map(parseDay) ?? []
  const [start, end] = days.length === 1 ? [days[0], days[0]] : days
  if (!start || !end || days.length > 2) return undefined
  return start <= end ? { start, end } : { start: end, end: start }
}

/**
 * Adds the slashes to a date while the user types, because the number keyboards of phones have no slash. Each slash is
 * added together with the next digit, so that the date does not get two slashes if the user types one.
 */
export const withSlashes = (text: string, before: string) =>
  text.length > before.length ? text.replace(/^(\d{2}|\d{2}\/\d{2})(\d)$/, '$1/$2') : text

export interface Limits {
  min?: Day
  max?: Day
}

export const isWithin = ({ min, max }: Limits, start: Day, end = start) =>
  start >= (min ?? FIRST_DAY) && end <= (max ?? LAST_DAY)

/** Returns the numbers in a text, to compare dates: 5-3-2027 and 05/03/2027 contain the same numbers. */
const numbersIn = (text: string) => text.match(/\d+/g)?.map(Number).join()

interface ValueFormat<Value> {
  write: (value?: Value) => string
  read: (text: string) => Value | undefined
  isAllowed: (value: Value) => boolean
}

/**
 * Holds the text of a field and the value that the text stands for, such as a date. If the typed text is not valid,
 * `text` does not change, `problem` says why, and the value is undefined.
 */
export const useTypedValue = <Value>(
  value: Ref<Value | undefined>,
  { write, read, isAllowed }: ValueFormat<Value>,
) => {
  const text = ref(write(value.value))
  const problem = ref<'UNREADABLE' | 'NOTALLOWED'>()

  watch(value, now => {
    if (now === undefined && problem.value) return
    problem.value = undefined
    text.value = write(now)
  })

  const problemOf = (typed?: Value) => {
    if (!text.value.trim()) return undefined
    if (typed === undefined) return 'UNREADABLE'
    return isAllowed(typed) ? undefined : 'NOTALLOWED'
  }
  /**
   * Whether the user has typed since the text was last read. The browser's `change` event is not enough: there is none
   * if the user types the same invalid text again.
   */
  let isNew = false
  const finish = () => {
    if (!isNew) return
    isNew = false
    const typed = read(text.value)
    problem.value = problemOf(typed)
    if (typed !== undefined) text.value = write(typed)
    value.value = problem.value ? undefined : typed
  }
  /**
   * While there is no valid value, reads the text as soon as it is complete, so that an error disappears during typing.
   * Otherwise, the error would disappear when the user clicks a button. The button would move, and the click would miss
   * it.
   */
  const type = (now: string) => {
    isNew = true
    text.value = now
    if (!now.trim()) problem.value = undefined
    const typed = value.value === undefined ? read(now) : undefined
    if (typed !== undefined && numbersIn(write(typed)) === numbersIn(now) && isAllowed(typed)) finish()
  }
  const set = (chosen?: Value) => {
    problem.value = undefined
    text.value = write(chosen)
    value.value = chosen
  }
  return { text, problem, type, finish, set }
}
