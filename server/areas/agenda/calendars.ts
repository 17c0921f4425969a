import { isFull, isOver } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { PrivateEvent } from '@/both/contract/teamItems'
import { sessionSelector } from '@/both/sessionSelector'
import { thisMinute } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { definePublications } from '../../connection/publications'
import { isPermitted, membersOf, professionalSide, teamOf, visibleClients } from '../../rights/rights'
import { between } from '../../store/between'
import { db } from '../../store/store'
import { withSeries } from './items'

const NOT_REMOVED = { removed: { $ne: true } }
/** Lists of sessions leave out `participantsLog`. Only `liveSessionById` delivers it. */
const WITHOUT_BOOKINGS = { fields: { participantsLog: 0 } } as const
export const PARTICIPANT_FIELDS = {
  fields: {
    'personalData.name': 1,
    'personalData.surname': 1,
    imgId: 1,
    tags: 1,
    'subscriptionData.professionalId': 1,
    'subscriptionData.collaboratorId': 1,
    'subscriptionData.pendingInvitation': 1,
  },
} as const
const PAGE = 50
const DAY = 24 * 3_600_000

/** Returns the `requested` team members whose calendars the caller may see. Default: only the caller. */
export function visibleCalendars(caller: Caller, requested?: readonly string[]) {
  const own = professionalSide(caller)._id
  const visible = isPermitted(caller, 'calendarCols') ? membersOf(teamOf(caller)) : [own]
  return (requested ?? [own]).filter(id => visible.includes(id))
}

/** A selector for the field `owner`: all team members whose calendars the caller may see. */
export const onVisibleCalendar = (caller: Caller) => ({
  $in: visibleCalendars(caller, membersOf(teamOf(caller))),
})

/** For sessions with a single participant, also publishes this client, because calendars show the client's name. */
function withParticipants(caller: Caller, sessions: readonly LiveSession[]) {
  const onlyParticipants = sessions.flatMap(({ participants = [] }) =>
    participants.length === 1 ? participants : [],
  )
  const selector = { $and: [visibleClients(caller), { _id: { $in: [...new Set(onlyParticipants)] } }] }
  return {
    LiveSessions: sessions,
    Clients: onlyParticipants.length ? db.Clients.find(selector, PARTICIPANT_FIELDS) : [],
  }
}

export const publications = definePublications({
  allLiveSessionsByMonth(caller, from, until, requested) {
    const ofCalendars = { owner: { $in: visibleCalendars(caller, requested) } }
    const inRange = { ...ofCalendars, ...NOT_REMOVED, ...between(from, until) }
    return withParticipants(caller, db.LiveSessions.find(inRange, WITHOUT_BOOKINGS))
  },
  allCalEventsProfByMonth(caller, from, until, requested) {
    const ofCalendars = { $in: visibleCalendars(caller, requested) }
    const inRange = { ...NOT_REMOVED, ...between(from, until) }
    return {
      CalEventsProf: [
        ...db.CalEventsProf.find({ owner: ofCalendars, ...inRange }),
        ...db.CalEventsProf.find({ participants: ofCalendars, ...inRange }),
      ],
    }
  },
  allRemindersProfByMonth: (caller, from, until, requested) => ({
    Reminders: db.Reminders.find({
      professionals: { $in: visibleCalendars(caller, requested) },
      ...NOT_REMOVED,
      ...between(from, until),
    }),
  }),
  allPrivateEventsProfByMonth(caller, from, until, requested) {
    const ofCalendars = { owner: { $in: visibleCalendars(caller, requested) } }
    const events = db.PrivateEvents.find({ ...ofCalendars, ...NOT_REMOVED, ...between(from, until) })
    const own = professionalSide(caller)._id
    return { PrivateEvents: events.map(event => asSeenBy(own, event)) }
  },
  sessionsInRange(caller, { startDate, endDate, options, limit = PAGE }) {
    const owner = { $in: visibleCalendars(caller, options?.colabs) }
    const date = { $gte: startDate, $lt: endDate }
    const wanted = { owner, ...NOT_REMOVED, date, ...sessionSelector(options ?? {}) }
    const matching = db.LiveSessions.find(wanted, { ...WITHOUT_BOOKINGS, sort: { date: 1 } }).filter(
      session =>
        options?.hasSpace === undefined ||
        isFull(session) !== options.hasSpace ||
        (options['no-reservable'] && !session.public),
    )
    const sum = (count: (session: LiveSession) => number) =>
      matching.reduce((total, session) => total + count(session), 0)
    return {
      ...withParticipants(caller, matching.slice(0, limit)),
      counts: {
        sessionsAllCount: matching.length,
        minutes: sum(({ duration }) => duration),
        participants: sum(({ participants = [] }) => participants.length),
      },
    }
  },
  allLiveSessions(caller, isFuture, limit, requested) {
    const owner = { $in: visibleCalendars(caller, requested) }
    const moment = thisMinute()
    // Includes the sessions that are still running. No session lasts longer than a day.
    const dayAgo = new Date(moment.getTime() - DAY)
    const date = isFuture ? { $gt: dayAgo } : { $lt: moment }
    const sort = { date: isFuture ? 1 : -1 } as const
    const matching = db.LiveSessions.find(
      { owner, ...NOT_REMOVED, date },
      { ...WITHOUT_BOOKINGS, sort },
    ).filter(session => isOver(session, moment) !== isFuture)
    return {
      ...withParticipants(caller, matching.slice(0, limit)),
      counts: { allLiveSessionsCount: matching.length },
    }
  },
  allLiveSessionImages: ({ userId }) => ({
    Images: db.Images.find(
      { userId: userId ?? null, 'meta.type': 'liveSession' },
      { sort: { 'meta.createdAt': -1 } },
    ),
  }),
  liveSessionById: (caller, sessionId) => ({
    LiveSessions: sessionId
      ? db.LiveSessions.find({
          _id: sessionId,
          owner: { $in: visibleCalendars(caller, membersOf(teamOf(caller))) },
          ...NOT_REMOVED,
        }).map(withSeries(caller, 'liveSession'))
      : [],
  }),
})

/** Returns the fields of a private event that the reader may see. Only the owner and the creator see all fields. */
export const asSeenBy = (reader: string | undefined, event: PrivateEvent) =>
  reader && (event.owner === reader || event.madeBy === reader) ? event : asSeenByOthers(event)

const asSeenByOthers = ({ _id, owner, date, duration, publicName, title, createdAt }: PrivateEvent) => ({
  _id,
  owner,
  date,
  duration,
  publicName,
  title: publicName === 'bussy' ? '' : title,
  createdAt,
})
