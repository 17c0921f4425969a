import { z } from 'zod'
import { clientTags, members } from './agendaFields'
import { idOf, list, moment, MOST_CLIENTS, publication, type Shape } from './define'
import type { LiveSession } from './liveSessions'
import type { CalEventProf, PrivateEvent, Reminder } from './teamItems'

export type AgendaItem = LiveSession | CalEventProf | Reminder | PrivateEvent

/** The start and the end (not included) of a period, and the ids of the professionals whose calendars are requested. */
const calendars = [moment.optional(), moment.optional(), members.optional()] as const

const ticked = z.literal(true).optional()
/**
 * Filters sessions. Three pairs of fields are checkboxes: `online` and `presential`, `session` and `live`, `reservable`
 * and `no-reservable`. If one checkbox of a pair is ticked, only sessions that match this checkbox are sent. If both
 * are ticked, sessions must match one of the two.
 */
const sessionFilter = z.object({
  /** Only sessions that these professionals lead. */
  colabs: members,
  online: ticked,
  presential: ticked,
  /** Online sessions with a video of the library (`session`), or with a meeting (`live`). */
  session: ticked,
  live: ticked,
  reservable: ticked,
  'no-reservable': ticked,
  /** Only sessions that clients with one of these tags can book. */
  tags: clientTags.optional(),
  usevoucher: z.boolean().optional(),
  hasSpace: z.boolean().optional(),
  /** The ids of the session types. */
  categorySession: list(idOf('SessionTypes'), 200).optional(),
})
export type SessionFilter = Shape<typeof sessionFilter>

/**
 * Collaborators only get the calendars of colleagues if the owner of the team permits it. Lists of sessions leave out
 * the bookings (`participantsLog`), which only `liveSessionById` sends.
 */
export const publications = {
  /** The sessions on the requested calendars. If a session has a single participant, this client is sent, too. */
  allLiveSessionsByMonth: publication('team', calendars, ['LiveSessions', 'Clients']),
  /** The meetings of the requested professionals, including meetings to which colleagues have invited them. */
  allCalEventsProfByMonth: publication('team', calendars, ['CalEventsProf']),
  /** The reminders for the requested professionals, including reminders that colleagues have created. */
  allRemindersProfByMonth: publication('team', calendars, ['Reminders']),
  /**
   * The private events on the requested calendars. Events of colleagues only have their time, and a title if the
   * colleague has made the title public.
   */
  allPrivateEventsProfByMonth: publication('team', calendars, ['PrivateEvents']),
  /**
   * The sessions of a period, sorted by date. Also sends the numbers of all sessions, minutes and participants in the
   * period, including sessions beyond `limit`.
   */
  sessionsInRange: publication(
    'team',
    [
      z.object({
        startDate: moment,
        /** The end of the period, not included. */
        endDate: moment,
        options: sessionFilter.optional(),
        limit: z.int().min(1).max(MOST_CLIENTS).optional(),
      }),
    ],
    ['LiveSessions', 'Clients'],
    ['sessionsAllCount', 'minutes', 'participants'],
  ),
  /**
   * Present and future sessions, the earliest first, or past sessions, the latest first. Arguments: true for future
   * sessions, the maximum number, and the professionals. Also sends the number of all matches.
   */
  allLiveSessions: publication(
    'team',
    [z.boolean(), z.int().min(1).max(MOST_CLIENTS), members.optional()],
    ['LiveSessions', 'Clients'],
    ['allLiveSessionsCount'],
  ),
  /** The pictures that the caller has uploaded for sessions. */
  allLiveSessionImages: publication('team', [], ['Images']),
  /** A session with all its fields. Only sent if the caller may see the calendar that contains the session. */
  liveSessionById: publication('team', [idOf('LiveSessions').optional()], ['LiveSessions']),
}
