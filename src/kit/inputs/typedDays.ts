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

/** Two digits mean a year up to 20 years ahead, else of the last century. */
const fullYear = (digits: string) => {
  const year = Number(digits)
  if (digits.length === 4) return year
  return year <= (new Date().getFullYear() % 100) + 20 ? 2000 + year : 1900 + year
}

/** Day, month and year in this order: with signs between all three, or as six or eight figures. */
const DAY = /^(?=\d{6}$|\d{8}$|\d+\D+\d+\D+\d+$)(\d{1,2})[\s/.-]*(\d{1,2})[\s/.-]*(\d{4}|\d{2})$/
/** Also for a day that no month has. */
export const isWrittenAsDay = (text: string) => DAY.test(text.trim())
export const parseDay = (text: string): Day | undefined => {
  // As browsers fill in a birthday.
  if (isDay(text)) return text
  const parts = DAY.exec(text.trim())
  if (!parts) return undefined
  const [day, month, year] = [Number(parts[1]), Number(parts[2]), fullYear(parts[3])]
  const date = new Date(year, month - 1, day, 12)
  return date.getMonth() === month - 1 && date.getDate() === day ? dayOf(date) : undefined
}

export const parseRange = (text: string): DayRange | undefined => {
  const days = text.match(/\d{1,2}([/.-])\d{1,2}\1\d{2,4}|\d+/g)?.map(parseDay) ?? []
  const [start, end] = days.length === 1 ? [days[0], days[0]] : days
  if (!start || !end || days.length > 2) return undefined
  return start <= end ? { start, end } : { start: end, end: start }
}

/**
 * Phones show a keyboard of digits for dates: the slashes come by themselves, with the figure that follows, so that
 * whoever types them gets no second one.
 */
export const withSlashes = (text: string, before: string) =>
  text.length > before.length ? text.replace(/^(\d{2}|\d{2}\/\d{2})(\d)$/, '$1/$2') : text

export interface Limits {
  min?: Day
  max?: Day
}

export const isWithin = ({ min, max }: Limits, start: Day, end = start) =>
  start >= (min ?? FIRST_DAY) && end <= (max ?? LAST_DAY)

/** The same for 5-3-2027 as for 05/03/2027. */
const figuresIn = (text: string) => text.match(/\d+/g)?.map(Number).join()

interface Entry<Value> {
  write: (value?: Value) => string
  read: (text: string) => Value | undefined
  isAllowed: (value: Value) => boolean
}

/** A value that can be typed. What can't be taken stays as typed, with the reason, and the value is empty. */
export const useTypedValue = <Value>(
  value: Ref<Value | undefined>,
  { write, read, isAllowed }: Entry<Value>,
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
  /** Browsers tell of no change where somebody has typed again what was refused: so it is read as the field is left. */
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
   * A missing value is taken as soon as it is complete: a reason that left with the focus would move the button below
   * from under a tap.
   */
  const type = (now: string) => {
    isNew = true
    text.value = now
    if (!now.trim()) problem.value = undefined
    const typed = value.value === undefined ? read(now) : undefined
    if (typed !== undefined && figuresIn(write(typed)) === figuresIn(now) && isAllowed(typed)) finish()
  }
  const set = (chosen?: Value) => {
    problem.value = undefined
    text.value = write(chosen)
    value.value = chosen
  }
  return { text, problem, type, finish, set }
}
