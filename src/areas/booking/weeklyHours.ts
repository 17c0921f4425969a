/**
 * The hours of an appointment offer for each day of the week: defaults, errors and texts. Times are strings such as
 * "08:00".
 */
import { overlap } from '@/both/bookingLimits'
import type { DaySlots } from '@/both/contract/appointments'
import { minutesOf, timeAt } from '@/core/helpers/clock'
import { t } from '@/i18n'

type Slots = DaySlots['slots']

const FIRST = { start: '08:00', end: '09:00' }
export const defaultWeek = (): DaySlots[] =>
  Array.from({ length: 7 }, (_, position) => ({ position, selected: true, slots: [{ ...FIRST }] }))

export const byTime = (slots: Slots) => slots.toSorted((one, other) => one.end.localeCompare(other.end))

/**
 * Returns a new slot that starts an hour after the end of the last slot. Undefined if the new slot would end after
 * midnight.
 */
export const nextSlot = (slots: Slots) => {
  const last = byTime(slots).at(-1)
  if (!last) return { ...FIRST }
  const start = minutesOf(last.end) + 60
  return start + 60 <= 24 * 60 ? { start: timeAt(start), end: timeAt(start + 60) } : undefined
}

/** Converts an end time from the time field. Midnight is stored as 24:00, but the field only accepts 00:00. */
export const storedEnd = (time = '') => (time === '00:00' ? '24:00' : time)
export const shownEnd = (time: string) => (time === '24:00' ? '00:00' : time)

/** Returns the error of a slot, or false. `length` is the duration of one booking, in minutes. */
export const slotFault = (slots: Slots, at: number, length: number) => {
  const { start, end } = slots[at]!
  if (!start || !end || end < start) return t('appointments.ERROR_HOUR2')
  if (start === end) return t('appointments.ERROR_HOUR3')
  const others = slots.filter((other, index) => index !== at && other.start < other.end)
  if (others.some(other => overlap([slots[at]!, other]))) return t('appointments.ERROR_HOUR1')
  return minutesOf(end) - minutesOf(start) < length && t('appointments.TOOSHORT', { length })
}

/** Returns the first error in the whole week, or false. */
export const weekFault = (week: readonly DaySlots[], length: number) =>
  week.every(({ selected }) => !selected)
    ? t('appointments.NOWEEK')
    : (week.flatMap(({ slots }) => slots.map((_, at) => slotFault(slots, at, length))).find(Boolean) ?? false)

const DAYS = ['MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY', 'SUNDAY'] as const

/** The hours of each selected day, as text. */
export const weekText = (week: readonly DaySlots[]) =>
  week
    .filter(({ selected }) => selected)
    .map(({ position, slots }) => ({
      day: t(`dashboard.calendar.${DAYS[position]!}`),
      hours: byTime(slots)
        .map(({ start, end }) => `${start}–${shownEnd(end)}`)
        .join(', '),
    }))
