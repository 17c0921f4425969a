import { z } from 'zod'
import { added, day, done, id, idOf, list, method, moment, publication, text, type Shape } from './define'
import { sessionTypeCopy } from './sessionTypes'

/** In minutes, with the unit in which it was typed, unless it was chosen from the list. */
const length = z.object({
  number: z
    .int()
    .min(1)
    .max(24 * 60),
  prev: z.enum(['minutes', 'hours']),
  type: z.enum(['preset', 'mine']),
})
export type Length = Shape<typeof length>

/** A time of day as HH:mm; the end of a slot can be midnight, "24:00". */
const time = text(20)
const daySlots = z.object({
  /** From 0 for Monday. */
  position: z.int().min(0).max(6),
  /** As the weekday was called where it was written. */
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
  /** "live" for a meeting, "session" for a video of the library. */
  source: z.enum(['live', 'session']).optional(),
  /** The same two by their other names. */
  url: text(2000).optional(),
  sessionSource: z.enum(['live', 'session']).optional(),
  location: text(500).optional(),
  image: text(200).optional(),
  date: bookingWindow,
  duration: length,
  /** Time that stays free around each appointment. */
  durationBefore: length.optional(),
  durationAfter: length.optional(),
  /** One entry for each day of the week. */
  slots: list(daySlots, 7),
  useVoucher: z.boolean().optional(),
  tagsLogic: z.enum(['and', 'or']).optional(),
}

/** Hours of somebody in the team that clients can book. */
export const appointmentShape = z.looseObject({
  _id: idOf('Appointments'),
  /** The professional id of whoever is there. */
  owner: id,
  ...content,
  categorySession: sessionTypeCopy.optional(),
  /** Whose clients can book: "public" for everybody, else the ids of tags. */
  tags: z.union([z.literal('public'), z.array(z.string())]),
  /** Where the weekly hours are meant; those offered before it was kept follow whoever is there. */
  timeZone: z.string().optional(),
  active: z.boolean(),
  removed: z.boolean().optional(),
  createdAt: moment,
  updatedAt: moment.optional(),
})
export type Appointment = Shape<typeof appointmentShape>

const sent = z.object({
  ...content,
  /** Chosen days are meant where the offer is, wherever they were chosen. */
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
  /** The caller has paid for this hour already, and given it up too late. */
  isPaid: z.boolean().optional(),
})
export type Slot = Shape<typeof slot>

export const methods = {
  createAppointment: method('team', [z.object({ appointment: sent })], id),
  /** `start` is what was stored when the edit began. */
  updateAppointment: method(
    'team',
    [z.object({ appointment: sent.extend({ _id: offerId }), start: added(sent.partial()) })],
    done,
  ),
  activeAppointment: method('team', [z.object({ _id: offerId, _active: z.boolean() })], done),
  deleteAppointment: method('team', [z.object({ _id: offerId })], done),
  /** What is free on the client's day that begins then. */
  getAvailableSpots: method(
    'client',
    [z.object({ _appointment: z.object({ _id: offerId }), _date: moment })],
    z.object({ filtered: z.array(slot) }),
  ),
  /** Of the client's days that begin then, those with a free hour. */
  getFreeDays: method(
    'client',
    [z.object({ _appointment: z.object({ _id: offerId }), _dates: list(moment, 31) })],
    z.array(moment),
  ),
}

const page = z.int().min(1).max(1000).nullish()
export const publications = {
  /** Of the whole team, the newest first, those that can be booked before the others. */
  allAppointments: publication(
    'team',
    // Older pages send something else before it.
    [z.union([page, z.number(), z.boolean()]), page],
    ['Appointments'],
    ['appointmentsAllCount'],
  ),
  /** What the client can book now. */
  publicFutureAppointmentsForClient: publication(
    'client',
    [page],
    ['Appointments'],
    ['publicFutureAppointmentsForClientCount'],
  ),
}
