import { z } from 'zod'
import { clientTags, members } from './agendaFields'
import { idOf, list, moment, MOST_CLIENTS, publication, type Shape } from './define'
import type { LiveSession } from './liveSessions'
import type { CalEventProf, PrivateEvent, Reminder } from './teamItems'

export type AgendaItem = LiveSession | CalEventProf | Reminder | PrivateEvent

/**
 * The arguments of a publication for calendars: the start, the end (not included), and the ids of the professionals
 * whose calendars are wanted.
 */
const calendars = [moment.optional(), moment.optional(), members.optional()] as const

const ticked = z.literal(true).optional()
/**
 * Filters sessions. If answers to a question are ticked, a session has to match one of them: `online` or `presential`,
 * `session` or `live`, `reservable` or `no-reservable`.
 */
const sessionFilter = z.object({
  /** The professionals whose sessions are wanted. */
  colabs: members,
  online: ticked,
  presential: ticked,
  /** Online sessions with a video of the library (`session`), or with a meeting (`live`). */
  session: ticked,
  live: ticked,
  reservable: ticked,
  'no-reservable': ticked,
  /** Sessions that clients with one of these tags can book. */
  tags: clientTags.optional(),
  usevoucher: z.boolean().optional(),
  hasSpace: z.boolean().optional(),
  /** The ids of the session types. */
  categorySession: list(idOf('SessionTypes'), 200).optional(),
})
export type SessionFilter = Shape<typeof sessionFilter>

/**
 * Collaborators only get the calendars of colleagues if the owner of the team permits it. Lists of sessions do not
 * include who has booked when: only `liveSessionById` sends that.
 */
export const publications = {
  /**
   * The sessions. If a session has only one participant, this client is sent, too. The same is true for all lists of
   * sessions.
   */
  allLiveSessionsByMonth: publication('team', calendars, ['LiveSessions', 'Clients']),
  /** The meetings of these professionals, including those of colleagues in which they take part. */
  allCalEventsProfByMonth: publication('team', calendars, ['CalEventsProf']),
  /** The reminders for these professionals, including those from colleagues. */
  allRemindersProfByMonth: publication('team', calendars, ['Reminders']),
  /**
   * The private events. Those of colleagues only have their time, and the name that the colleague has chosen for
   * others.
   */
  allPrivateEventsProfByMonth: publication('team', calendars, ['PrivateEvents']),
  /**
   * The sessions of a period, sorted by date. The counts refer to all matches, not only to those within the limit: how
   * many sessions, minutes and participants.
   */
  sessionsInRange: publication(
    'team',
    [
      z.object({
        startDate: moment,
        /** The end, not included. */
        endDate: moment,
        options: sessionFilter.optional(),
        limit: z.int().min(1).max(MOST_CLIENTS).optional(),
      }),
    ],
    ['LiveSessions', 'Clients'],
    ['sessionsAllCount', 'minutes', 'participants'],
  ),
  /**
   * Arguments: true for present and future sessions (the next one first) or false for past ones (the latest first), how
   * many of them, and the professionals. The count is the number of all matches.
   */
  allLiveSessions: publication(
    'team',
    [z.boolean(), z.int().min(1).max(MOST_CLIENTS), members.optional()],
    ['LiveSessions', 'Clients'],
    ['allLiveSessionsCount'],
  ),
  /** The pictures that the caller has uploaded for sessions. */
  allLiveSessionImages: publication('team', [], ['Images']),
  /** The session with all its fields, if the caller may see the calendar of its owner. */
  liveSessionById: publication('team', [idOf('LiveSessions').optional()], ['LiveSessions']),
}
