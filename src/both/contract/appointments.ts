import { z } from 'zod'
import {
  addedLater,
  day,
  done,
  id,
  idOf,
  list,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'
import { sessionTypeCopy } from './sessionTypes'

/**
 * A duration. `number` is in minutes. `type` is "preset" if the user has chosen the duration from a list. Otherwise,
 * `prev` is the unit in which the user has typed it.
 */
const length = z.object({
  number: z
    .int()
    .min(1)
    .max(24 * 60),
  prev: z.enum(['minutes', 'hours']),
  type: z.enum(['preset', 'mine']),
})
export type Length = Shape<typeof length>

/** A time of day as HH:mm. The end of a slot can be midnight, "24:00". */
const time = text(20)
const daySlots = z.object({
  /** 0 is Monday. */
  position: z.int().min(0).max(6),
  /** The name of the weekday, in the trainer's language. */
  name: text(50).optional(),
  selected: z.boolean(),
  slots: list(z.object({ start: time, end: time }), 50),
})
export type DaySlots = Shape<typeof daySlots>

const dates = z.object({ startDate: moment, endDate: moment })
const bookingWindow = z.object({
  type: z.enum(['nextDays', 'datesInterval']),
  days: z.int().min(1).max(3650).optional(),
  dates,
})

const content = {
  title: text(500),
  details: text().optional(),
  sessionType: z.enum(['online', 'face2face']),
  joinURL: text(2000).optional(),
  /** What `joinURL` opens: "live" is an online meeting, "session" is a video of the library. */
  source: z.enum(['live', 'session']).optional(),
  /** Some appointments have these two fields instead of `joinURL` and `source`. */
  url: text(2000).optional(),
  sessionSource: z.enum(['live', 'session']).optional(),
  location: text(500).optional(),
  image: text(200).optional(),
  date: bookingWindow,
  duration: length,
  /** The time that stays free before and after each appointment. */
  durationBefore: length.optional(),
  durationAfter: length.optional(),
  /** One entry for each day of the week. */
  slots: list(daySlots, 7),
  useVoucher: z.boolean().optional(),
  tagsLogic: z.enum(['and', 'or']).optional(),
}

/** An offer: weekly hours at which clients can book an appointment with a team member. */
export const appointmentShape = z.looseObject({
  _id: idOf('Appointments'),
  /** The professional id of the team member with whom clients can book appointments. */
  owner: id,
  ...content,
  categorySession: sessionTypeCopy.optional(),
  /** "public": all clients can book. Otherwise, the ids of the tags that clients need. */
  tags: z.union([z.literal('public'), z.array(z.string())]),
  /** The time zone of the weekly hours. Default: the present time zone of the team member. */
  timeZone: z.string().optional(),
  active: z.boolean(),
  removed: z.boolean().optional(),
  createdAt: moment,
  updatedAt: moment.optional(),
})
export type Appointment = Shape<typeof appointmentShape>

const sent = z.object({
  ...content,
  /** `startDay` and `endDay` are days in the time zone of the offer, not of the user. */
  date: bookingWindow.extend({ dates: dates.extend({ startDay: day.optional(), endDay: day.optional() }) }),
  owner: idOf('Professionals'),
  categorySession: z.object({ _id: idOf('SessionTypes') }),
  tags: z.union([z.literal('public'), list(idOf('Tags'), 200)]),
})
export type SentAppointment = Shape<typeof sent>

const offerId = idOf('Appointments')
const slot = z.object({
  id: z.string(),
  active: z.boolean(),
  startHour: moment,
  endHour: moment,
  /** Whether the client has already paid, because an earlier booking of this hour was canceled too late. */
  isPaid: z.boolean().optional(),
})
export type Slot = Shape<typeof slot>

export const methods = {
  createAppointment: method('team', [z.object({ appointment: sent })], id),
  /** `start` is the offer as it was when the user began to edit it. */
  updateAppointment: method(
    'team',
    [z.object({ appointment: sent.extend({ _id: offerId }), start: addedLater(sent.partial()) })],
    done,
  ),
  activeAppointment: method('team', [z.object({ _id: offerId, _active: z.boolean() })], done),
  deleteAppointment: method('team', [z.object({ _id: offerId })], done),
  /** Returns the free hours of a day. `_date` is the beginning of this day in the client's time zone. */
  getAvailableSpots: method(
    'client',
    [z.object({ _appointment: z.object({ _id: offerId }), _date: moment })],
    z.object({ filtered: z.array(slot) }),
  ),
  /** Returns the days that have a free hour. Each day is given by its beginning in the client's time zone. */
  getFreeDays: method(
    'client',
    [z.object({ _appointment: z.object({ _id: offerId }), _dates: list(moment, 31) })],
    z.array(moment),
  ),
}

const page = z.int().min(1).max(1000).nullish()
export const publications = {
  /**
   * The offers on the calendars that the caller may see. Offers that can be booked come first, then the newest ones.
   */
  allAppointments: publication(
    'team',
    // Pages of older versions send another argument first.
    [z.union([page, z.number(), z.boolean()]), page],
    ['Appointments'],
    ['appointmentsAllCount'],
  ),
  /** The offers that the client can book now. */
  publicFutureAppointmentsForClient: publication(
    'client',
    [page],
    ['Appointments'],
    ['publicFutureAppointmentsForClientCount'],
  ),
}
