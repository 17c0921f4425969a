/**
 * Offers are weekly hours at which clients can book a trainer. They are stored as `Appointments`. A booked hour becomes
 * a session of its own (`bookSlot.ts`).
 */
import { mayManage } from '@/both/agendaKinds'
import { overlap } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Appointment, SentAppointment, Slot } from '@/both/contract/appointments'
import type { Client } from '@/both/contract/clients'
import { contentOfOffer } from '@/both/offers'
import { now, thisMinute } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { applyEdit } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { membersOf, permitted, teamMember, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { atLocal, dayIn, laterOnClock, zoneOf } from '../../time/timeZones'
import { matchesTags, onVisibleCalendar, findTagIds, findKeptPayment, tagsOf } from '../agenda'
import { copyOfType } from '../session-types'
import { clientOf } from './openSessions'
import { freeSlots, type TimeSpan } from './slots'

const NOT_REMOVED = { removed: { $ne: true } }
const PAGE = 6
const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

export const methods = defineMethods({
  createAppointment(caller, { appointment }) {
    const timeZone = zoneOf(caller.userId)
    return db.Appointments.insert({
      ...checked(caller, appointment, timeZone),
      _id: caller.newId(),
      timeZone,
      active: true,
      removed: false,
      createdAt: now(),
      updatedAt: now(),
    })
  },
  updateAppointment(caller, { appointment: { _id, ...edited }, start }) {
    const stored = managedOffer(caller, _id)
    const timeZone = zoneOfOffer(stored)
    const before = contentOfOffer(stored)
    const merged = applyEdit({ ...before }, start ?? before, edited) as SentAppointment
    const content = checked(caller, merged, timeZone, stored.tags)
    db.Appointments.change(_id, offer => {
      const { active, createdAt } = offer
      // Removes all old fields first, because the edit may have cleared some.
      for (const field of Object.keys(contentOfOffer(offer))) delete offer[field as 'details']
      Object.assign(offer, content, { active, createdAt, timeZone, updatedAt: now() })
    })
  },
  activeAppointment(caller, { _id, _active }) {
    managedOffer(caller, _id)
    if (_active) permitOffering(caller)
    db.Appointments.change(_id, offer => Object.assign(offer, { active: _active, updatedAt: now() }))
  },
  deleteAppointment(caller, { _id }) {
    managedOffer(caller, _id)
    db.Appointments.change(_id, offer => Object.assign(offer, { removed: true, updatedAt: now() }))
  },
  getAvailableSpots(caller, { _appointment, _date }) {
    const client = clientOf(caller)
    const offer = openOffer(client, _appointment._id)
    const end = laterOnClock(_date, DAY, zoneOf(caller.userId))
    const booked = findFormerBookings(client, offer, { $gte: _date, $lt: end })
    const paid = booked.filter(({ participantsLog }) => findKeptPayment(participantsLog, client._id))
    const isPaid = ({ startHour }: Slot) => paid.some(({ date }) => +date === +startHour)
    return {
      filtered: slotsBetween(offer, _date, end).map(slot =>
        isPaid(slot) ? { ...slot, isPaid: true } : slot,
      ),
    }
  },
  getFreeDays(caller, { _appointment, _dates }) {
    const offer = openOffer(clientOf(caller), _appointment._id)
    const zone = zoneOf(caller.userId)
    const times = _dates.map(date => date.getTime())
    const slotsOn = slotsWithin(offer, new Date(Math.min(...times)), new Date(Math.max(...times) + 2 * DAY))
    return _dates.filter(date => slotsOn(date, laterOnClock(date, DAY, zone)).length)
  },
})

export const publications = definePublications({
  allAppointments(caller, first, limit = typeof first === 'number' ? first : undefined) {
    const offers = db.Appointments.find({ owner: onVisibleCalendar(caller), ...NOT_REMOVED })
    return {
      Appointments: sortOffers(offers).slice(0, limit ?? PAGE),
      counts: { appointmentsAllCount: offers.length },
    }
  },
  publicFutureAppointmentsForClient(caller, limit) {
    const offers = openOffers(clientOf(caller))
    return {
      Appointments: sortOffers(offers)
        .slice(0, limit ?? PAGE)
        .map(withoutLink),
      counts: { publicFutureAppointmentsForClientCount: offers.length },
    }
  },
})

/** Leaves out the link to the meeting. Clients only get it after they have booked. */
const withoutLink = ({ joinURL: _joinURL, url: _url, ...offer }: Appointment) => offer

const isCurrent = ({ date }: Appointment) => date.dates.endDate > thisMinute()
/** Sorts current offers before past ones, active ones before inactive ones, and newer ones before older ones. */
const sortOffers = (offers: readonly Appointment[]) =>
  offers.toSorted(
    (one, other) =>
      Number(isCurrent(other)) - Number(isCurrent(one)) ||
      (isCurrent(one) ? Number(other.active) - Number(one.active) : 0) ||
      other.createdAt.getTime() - one.createdAt.getTime(),
  )

function managedOffer(caller: Caller, _id: string) {
  const offer = db.Appointments.findOne({ _id, owner: { $in: membersOf(teamOf(caller)) }, ...NOT_REMOVED })
  if (!offer) return refuse('notFound')
  permitManaging(caller, offer)
  return offer
}

function permitManaging(caller: Caller, offer: Pick<Appointment, 'owner'>) {
  if (!mayManage(caller, 'liveSession', offer)) refuse('notAllowed')
}

/**
 * Booked hours become sessions, so offering them needs the same permission as creating sessions. Collaborators can
 * withdraw their own hours without it.
 */
const permitOffering = (caller: Caller) => permitted(caller, 'accessSessions')

const TIME = /^([01]\d|2[0-3]):[0-5]\d$|^24:00$/
const isWeek = (week: SentAppointment['slots']) =>
  new Set(week.map(({ position }) => position)).size === 7 &&
  week.every(
    ({ slots }) =>
      slots.every(({ start, end }) => TIME.test(start) && TIME.test(end) && start < end) && !overlap(slots),
  )

/** Returns the period of an offer, from the start of the first day to the end of the last day in this time zone. */
function periodIn(zone: string, { dates, ...window }: SentAppointment['date']): Appointment['date'] {
  const { startDay, endDay, ...moments } = dates
  if (!startDay || !endDay) return { ...window, dates: moments }
  const endDate = new Date(atLocal(endDay, 24, zone).getTime() - 1)
  return { ...window, dates: { startDate: atLocal(startDay, 0, zone), endDate } }
}

function checked(caller: Caller, sent: SentAppointment, zone: string, storedTags?: Appointment['tags']) {
  const { _id: owner } = teamMember(teamOf(caller), sent.owner)
  permitOffering(caller)
  permitManaging(caller, { owner })
  const date = periodIn(zone, sent.date)
  const { startDate, endDate } = date.dates
  if (startDate > endDate) refuse('badWindow')
  if (!isWeek(sent.slots)) refuse('badHours')
  return {
    ...sent,
    owner,
    date,
    categorySession: copyOfType(caller, sent.categorySession._id),
    tags: findTagIds(caller, sent.tags, storedTags),
  }
}

const openOffers = (client: Client, selector = {}) => {
  const { professionalId, archived } = client.subscriptionData
  if (archived) return []
  const tags = tagsOf(client)
  return db.Appointments.find({
    ...selector,
    owner: { $in: membersOf(professionalId) },
    active: true,
    ...NOT_REMOVED,
  }).filter(offer => isCurrent(offer) && matchesTags(offer, tags))
}
/** Returns the sessions that the client has booked from this offer at `date`, including canceled ones. */
export const findFormerBookings = (
  { _id: clientId }: Client,
  { _id: fromAppointment }: Appointment,
  date: Date | { $gte: Date; $lt: Date },
) => db.LiveSessions.find({ fromAppointment, date, 'participantsLog.clientId': clientId })

export const openOffer = (client: Client, _id: string) => openOffers(client, { _id })[0] ?? refuse('notFound')

type Busy = Pick<LiveSession, 'date' | 'duration' | 'fromAppointment'>

/** Returns how many minutes must stay free before and after a session that a client has booked from an offer. */
const marginsOf = ({ fromAppointment }: Busy) => {
  const offer = fromAppointment ? db.Appointments.findOne(fromAppointment) : undefined
  return { before: offer?.durationBefore?.number ?? 0, after: offer?.durationAfter?.number ?? 0 }
}

/**
 * Returns the times at which nobody can book an offer, because its owner is busy or the hour is already booked. A booked
 * hour stays taken if another team member takes over the offer or the session. An item with a duration of -1 lasts the
 * whole day.
 */
function busyTimes(
  { _id: fromAppointment, owner }: Appointment,
  zone: string,
  from: Date,
  until: Date,
): TimeSpan[] {
  const date = { $gt: new Date(from.getTime() - DAY), $lt: until }
  const items: Busy[] = [
    ...db.LiveSessions.find({ owner, date, ...NOT_REMOVED }),
    ...db.LiveSessions.find({ fromAppointment, date, ...NOT_REMOVED }),
    ...db.CalEventsProf.find({ owner, date, ...NOT_REMOVED }),
    ...db.CalEventsProf.find({ participants: owner, date, ...NOT_REMOVED }),
    ...db.PrivateEvents.find({ owner, date, ...NOT_REMOVED }),
  ]
  return items.map(item => {
    const { date: start, duration } = item
    if (duration >= 0) {
      const { before, after } = marginsOf(item)
      return { start: start.getTime() - before * MINUTE, end: start.getTime() + (duration + after) * MINUTE }
    }
    const day = dayIn(zone, start)
    return { start: atLocal(day, 0, zone).getTime(), end: atLocal(day, 24, zone).getTime() }
  })
}

/** Returns the time zone of an offer's hours. It stays the same when the trainer travels. */
const zoneOfOffer = ({ timeZone, owner }: Appointment) =>
  timeZone ?? zoneOf(db.Professionals.findOne(owner)?.userId)

/**
 * Reads the trainer's calendar once, for the period from `first` to `last`. Returns a function that finds the free
 * hours between two times in this period. The two times may be a day apart at most.
 */
function slotsWithin(offer: Appointment, first: Date, last: Date) {
  const owner = db.Professionals.findOne(offer.owner)
  const business = db.Professionals.findOne(owner?.subscriptionData?.teamProfessional ?? offer.owner) ?? {}
  const zone = zoneOfOffer(offer)
  const busy = busyTimes(offer, zone, new Date(first.getTime() - DAY), new Date(last.getTime() + DAY))
  return (from: Date, until: Date): Slot[] => {
    // If the client is in another time zone, the client's day covers parts of two days of the offer.
    const days = new Set([from, new Date(until.getTime() - 1)].map(moment => dayIn(zone, moment)))
    return [...days]
      .flatMap(day => freeSlots(offer, { day, zone, busy, business, now: now() }))
      .filter(({ start }) => start >= from.getTime() && start < until.getTime())
      .map(({ start, end }) => ({
        id: String(start),
        active: true,
        startHour: new Date(start),
        endHour: new Date(end),
      }))
  }
}

export const slotsBetween = (offer: Appointment, from: Date, until: Date) =>
  slotsWithin(offer, from, until)(from, until)
