/**
 * An appointment offer (`Appointment`) contains hours that clients can book. This file converts an offer to the values
 * of its form and back, and checks these values. Durations are stored in minutes, together with the unit that the user
 * has chosen.
 */
import { NOT_BOOKABLE, type Bookable } from '@/areas/agenda'
import { sessionFaults, sessionTask, sessionValues, videoAt, type SessionValues } from '@/areas/tasks'
import type { Appointment, DaySlots, Length, SentAppointment } from '@/both/contract/appointments'
import { isSame, mergeEdit } from '@/both/edits'
import { contentOfOffer, linkOf } from '@/both/offers'
import { addDays, endOfDay, startOfDay, today, type Day } from '@/core/helpers/days'
import { t } from '@/i18n'
import { byTime, defaultWeek, weekFault } from './weeklyHours'
import { offeredDays } from './zones'

/** A duration as typed. `number` is in minutes or hours, as `unit` says. */
export interface TypedLength {
  /** The minutes of a preset, "mine" for a typed duration, or "none". */
  preset: number | 'mine' | 'none'
  number?: number
  unit: Length['prev']
}

export interface OfferValues extends Bookable {
  session: SessionValues
  location: string
  image?: string
  owner?: string
  window: Appointment['date']['type']
  days?: number
  /** Whether the user has typed `days`. The period then starts today, even if the number is the same as before. */
  startsToday?: boolean
  range?: { start: Day; end: Day }
  duration: TypedLength
  before: TypedLength
  after: TypedLength
  week: DaySlots[]
}

const typedLength = (length?: Length): TypedLength => {
  if (!length) return { preset: 'none', unit: 'minutes' }
  const { number, prev, type } = length
  if (type === 'preset') return { preset: number, unit: 'minutes' }
  return { preset: 'mine', number: prev === 'hours' ? number / 60 : number, unit: prev }
}

/** Converts a typed duration to minutes. Returns 0 for "none" or an empty field. */
export const minutesOf = ({ preset, number = 0, unit }: TypedLength) => {
  if (typeof preset === 'number') return preset
  return preset === 'mine' ? Math.round(number * (unit === 'hours' ? 60 : 1)) : 0
}
const lengthOf = (length: TypedLength): Length | undefined => {
  const number = minutesOf(length)
  if (!number) return undefined
  return length.preset === 'mine'
    ? { number, prev: length.unit, type: 'mine' }
    : { number, prev: 'minutes', type: 'preset' }
}

export const newOffer = (owner?: string): OfferValues => ({
  session: sessionValues(),
  location: '',
  owner,
  window: 'nextDays',
  days: 30,
  duration: { preset: 60, unit: 'minutes' },
  before: typedLength(),
  after: typedLength(),
  week: defaultWeek(),
  ...NOT_BOOKABLE,
  bookableBy: 'true',
})

const sessionOf = (offer: Appointment): SessionValues => {
  const { title, details = '', categorySession, sessionType } = offer
  const { source = 'live', joinURL = '' } = linkOf(offer)
  const isVideo = source === 'session'
  return {
    ...sessionValues(),
    title,
    details,
    sessionType,
    source,
    type: categorySession,
    url: isVideo ? '' : joinURL,
    video: isVideo ? videoAt(joinURL) : undefined,
  }
}

export const valuesOf = (offer: Appointment): OfferValues => ({
  session: sessionOf(offer),
  location: offer.location ?? '',
  image: offer.image,
  owner: offer.owner,
  window: offer.date.type,
  days: offer.date.days,
  range: offeredDays(offer),
  duration: typedLength(offer.duration),
  before: typedLength(offer.durationBefore),
  after: typedLength(offer.durationAfter),
  week: offer.slots,
  limit: '',
  bookableBy: offer.tags === 'public' ? 'true' : 'trueTag',
  tags: offer.tags === 'public' ? [] : [...offer.tags],
  tagsLogic: offer.tagsLogic ?? 'or',
  useVoucher: !!offer.useVoucher,
})

const isInvalidLength = (length: TypedLength) => {
  const minutes = minutesOf(length)
  return length.preset !== 'none' && !(minutes >= 1 && minutes <= 24 * 60)
}
const lengthFault = (length: TypedLength) => isInvalidLength(length) && t('appointments.NOLENGTH')

const rangeFault = (range: OfferValues['range']) => {
  if (!range) return t('appointments.NORANGE')
  return range.end < today() && t('appointments.RANGEOVER')
}

const isValidNumberOfDays = ({ days = 0 }: OfferValues) => Number.isInteger(days) && days >= 1 && days <= 3650

export const offerFaults = (values: OfferValues) => {
  const { session, window, range, duration, before, after, week, bookableBy, tags } = values
  const isCounted = window === 'nextDays'
  return {
    session: Object.values(sessionFaults(session)).some(Boolean) && t('modals.newevent.INCOMPLETE'),
    days: isCounted && !isValidNumberOfDays(values) && t('appointments.NODAYS'),
    range: !isCounted && rangeFault(range),
    duration: lengthFault(duration),
    before: lengthFault(before),
    after: lengthFault(after),
    week: weekFault(week, minutesOf(duration)),
    tags: bookableBy === 'trueTag' && !tags.length && t('modals.multipleAsign.NOTAGSTEXT'),
  }
}

/**
 * Returns the period of the offer. An unchanged period such as "the next 30 days" is sent as stored, because a new
 * period would start today.
 */
const periodOf = (
  { window, days, startsToday, range }: OfferValues,
  stored?: Appointment,
): SentAppointment['date'] => {
  if (window === 'datesInterval') {
    const { start, end } = range!
    const storedDays = stored?.date.type === window && offeredDays(stored)
    if (storedDays && storedDays.start === start && storedDays.end === end) return stored.date
    const moments = { startDate: startOfDay(start), endDate: endOfDay(end) }
    return { type: window, dates: { ...moments, startDay: start, endDay: end } }
  }
  const isUnchanged = !startsToday && stored?.date.type === window && stored.date.days === days
  if (isUnchanged && stored.date.dates.endDate > new Date()) return stored.date
  return { type: window, days, dates: { startDate: new Date(), endDate: addDays(new Date(), days!) } }
}

/** Returns the last day of an offer with a number of days. Undefined if the number is not valid. */
export const lastDayOf = (values: OfferValues, stored?: Appointment) =>
  isValidNumberOfDays(values)
    ? offeredDays({ date: periodOf(values, stored), timeZone: stored?.timeZone }).end
    : undefined

export const appointmentOf = (values: OfferValues, stored?: Appointment): SentAppointment => {
  const { title, details, sessionType, categorySession, ...task } = sessionTask(values.session)
  const { url, sessionSource } = task
  const isOnline = sessionType === 'online'
  return {
    title,
    details,
    sessionType,
    categorySession: { _id: categorySession._id },
    ...(isOnline
      ? { joinURL: url, url, source: sessionSource, sessionSource }
      : { location: values.location.trim() }),
    image: values.image,
    owner: values.owner!,
    date: periodOf(values, stored),
    duration: lengthOf(values.duration)!,
    durationBefore: lengthOf(values.before),
    durationAfter: lengthOf(values.after),
    slots: values.week.map(day => ({ ...day, slots: byTime(day.slots) })),
    useVoucher: values.useVoucher,
    tags: values.bookableBy === 'true' ? 'public' : values.tags,
    tagsLogic: values.tagsLogic,
  }
}

/**
 * Returns the offer as it was before the edit, in the format of the server. `start` contains the values of the form
 * before the edit. `stored` may already contain changes by other users.
 */
export const offerBeforeEdit = (start: OfferValues, stored: Appointment) => {
  const [content, shown] = [contentOfOffer(stored), valuesOf(stored)]
  if (isSame(start, shown)) return content
  const asSent = (values: OfferValues) => appointmentOf(values, stored)
  return mergeEdit(content, asSent(shown), asSent(start), ({ mine }) => mine)
}
