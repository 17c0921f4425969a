import { bookingEnds } from '@/both/bookingLimits'
import type { Appointment, Length } from '@/both/contract/appointments'
import type { Professional } from '@/both/contract/core'
import { atLocal, dayIn } from '../../time/timeZones'

const MINUTE = 60_000

export interface TimeSpan {
  start: number
  end: number
}
const overlap = (one: TimeSpan, other: TimeSpan) => one.start < other.end && other.start < one.end

const minutesOf = (length?: Length) => length?.number ?? 0
const hourOf = (time: string) => {
  const [hours, minutes] = time.split(':').map(Number)
  return hours! + minutes! / 60
}
/** Returns the weekday of a day such as 2025-03-30: 0 is Monday. */
const weekdayOf = (day: string) => (new Date(`${day}T12:00Z`).getUTCDay() + 6) % 7

/** Divides the offered hours of a day into appointments, with breaks between them. */
function divideHours(
  { duration, durationBefore, durationAfter, slots }: Appointment,
  day: string,
  zone: string,
) {
  const [length, before, after] = [duration, durationBefore, durationAfter].map(
    each => minutesOf(each) * MINUTE,
  ) as [number, number, number]
  const hours = slots.find(({ position }) => position === weekdayOf(day))
  const spans: TimeSpan[] = []
  for (const slot of hours?.selected ? hours.slots : []) {
    const [from, until] = [slot.start, slot.end].map(time => atLocal(day, hourOf(time), zone).getTime()) as [
      number,
      number,
    ]
    for (let start = from; start + length <= until; start += length + after + before) {
      spans.push({ start, end: start + length })
    }
  }
  return spans
}

interface SlotContext {
  /** A day in the owner's time zone, such as 2025-03-30. */
  day: string
  /** The owner's time zone. */
  zone: string
  /** The times at which the owner is busy. */
  busy: readonly TimeSpan[]
  business: Pick<Professional, 'bookingPreferences'>
  now: Date
}

/** Returns the hours of an offer that can still be booked on a day. */
export function freeSlots(offer: Appointment, { day, zone, busy, business, now }: SlotContext) {
  const { startDate, endDate } = offer.date.dates
  const isOpen = dayIn(zone, startDate) <= day && day <= dayIn(zone, endDate)
  if (!offer.active || !isOpen) return []
  const [before, after] = [offer.durationBefore, offer.durationAfter].map(
    each => minutesOf(each) * MINUTE,
  ) as [number, number]
  return divideHours(offer, day, zone).filter(({ start, end }) => {
    const closes = Math.min(start, bookingEnds(business, new Date(start)).getTime())
    const blocked = { start: start - before, end: end + after }
    return now.getTime() < closes && !busy.some(other => overlap(blocked, other))
  })
}
