import { isFull, isOver } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { BookableFilter } from '@/both/contract/booking'
import { thisMinute } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { asShown, shownSession } from '../../rights/shownPlan'
import { db } from '../../store/store'
import { laterOnClock, zoneOf } from '../../time/timeZones'
import { clientOf, findOpenSessions, findShownSessions } from './openSessions'

/** The fields of a client that other participants of a session can see. */
const PARTICIPANT_FIELDS = selectFields([
  'personalData.name',
  'personalData.surname',
  'personalData.nickName',
  'imgId',
])
const BOOKING_PREFERENCES = selectFields(['bookingPreferences'])

/** Selects sessions for several clients. Sessions from an offer (`fromAppointment`) are for a single client. */
const NO_SINGLE_HOURS = { public: true, fromAppointment: { $exists: false } }

const DAY = 24 * 3_600_000

/**
 * Selects the sessions of a day. "all" selects the future sessions and those of the last 24 hours, which may still be
 * running.
 */
const inTime = (caller: Caller, day: 'all' | Date) =>
  day === 'all'
    ? { $gt: new Date(thisMinute().getTime() - DAY) }
    : { $gte: day, $lt: laterOnClock(day, DAY, zoneOf(caller.userId)) }

const matchesFilter =
  ({ spotsAvailable, categorySession, sessionType }: BookableFilter) =>
  (session: LiveSession) =>
    (!spotsAvailable || isFull(session) === (spotsAvailable === 'noPlaces')) &&
    (!categorySession || categorySession.includes(session.categorySession?._id ?? '')) &&
    (!sessionType || session.sessionType === sessionType)

export const publications = definePublications({
  publicFutureLiveSessionsForClient(
    caller,
    limit,
    date,
    isBooked,
    filter = {},
    _limits,
    _past,
    isChosen = true,
  ) {
    const day = isChosen ? date : 'all'
    const client = clientOf(caller)
    const selector = isBooked ? { participants: client._id } : NO_SINGLE_HOURS
    const sessions = findOpenSessions(client, { ...selector, date: inTime(caller, day) })
      .filter(session => (day !== 'all' || !isOver(session, thisMinute())) && matchesFilter(filter)(session))
      .sort((one, other) => one.date.getTime() - other.date.getTime())
    return {
      LiveSessions: sessions.slice(0, limit).map(shownSession(client)),
      counts: { publicFutureLiveSessionsForClientCount: sessions.length },
    }
  },
  singleLiveSession: (caller, _id) =>
    _id ? { LiveSessions: findShownSessions(clientOf(caller), { _id }) } : {},
  calEventClientBookable: (caller, { _liveSessionId }) => ({
    CalEvents: asShown(
      caller,
      db.CalEvents.find({
        'payload._id': _liveSessionId,
        clientId: clientOf(caller)._id,
        removed: { $ne: true },
      }),
    ),
  }),
  allClientsInList(caller, ids) {
    const client = clientOf(caller)
    const business = db.Professionals.findOne(client.subscriptionData.professionalId, BOOKING_PREFERENCES)
    if (client.isApart || business?.bookingPreferences?.seeSessionAttendees !== 'all') return {}
    const shared = findShownSessions(client, { participants: { $in: ids } })
    const participantIds = new Set(shared.flatMap(({ participants = [] }: LiveSession) => participants))
    return {
      Clients: db.Clients.find(
        { _id: { $in: ids.filter(id => participantIds.has(id)) } },
        PARTICIPANT_FIELDS,
      ),
    }
  },
})
