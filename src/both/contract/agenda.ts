import { z } from 'zod'
import { clientTags, members } from './agendaFields'
import { idOf, list, moment, MOST_CLIENTS, publication, type Shape } from './define'
import type { LiveSession } from './liveSessions'
import type { CalEventProf, PrivateEvent, Reminder } from './teamItems'

export type AgendaItem = LiveSession | CalEventProf | Reminder | PrivateEvent

/** The beginning, the end, which is not included, and the ids of the professionals whose calendars are wanted. */
const calendars = [moment.optional(), moment.optional(), members.optional()] as const

const ticked = z.literal(true).optional()
/** Filters sessions. For each question with ticks, a session has to match one of them. */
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
 * Collaborators get the calendars of colleagues only if the owner of the team permits it. Lists of sessions leave out
 * who has booked when: only `liveSessionById` sends that.
 */
export const publications = {
  /** Like all lists of sessions, also sends the client of each session that has only one. */
  allLiveSessionsByMonth: publication('team', calendars, ['LiveSessions', 'Clients']),
  /** Also the meetings of others in which these professionals take part. */
  allCalEventsProfByMonth: publication('team', calendars, ['CalEventsProf']),
  /** The reminders for these professionals, including those from colleagues. */
  allRemindersProfByMonth: publication('team', calendars, ['Reminders']),
  /** Events of colleagues only have the time, and the name that the colleague has chosen for others. */
  allPrivateEventsProfByMonth: publication('team', calendars, ['PrivateEvents']),
  /** Sessions by date. The counts are for all matches: their number, their minutes, and their participants. */
  sessionsInRange: publication(
    'team',
    [
      z.object({
        startDate: moment,
        /** Not included. */
        endDate: moment,
        options: sessionFilter.optional(),
        limit: z.int().min(1).max(MOST_CLIENTS).optional(),
      }),
    ],
    ['LiveSessions', 'Clients'],
    ['sessionsAllCount', 'minutes', 'participants'],
  ),
  /**
   * First argument: true for sessions that are not over, the next one first; false for past ones, the latest first.
   * Second argument: how many of them. The count is the number of all matches.
   */
  allLiveSessions: publication(
    'team',
    [z.boolean(), z.int().min(1).max(MOST_CLIENTS), members.optional()],
    ['LiveSessions', 'Clients'],
    ['allLiveSessionsCount'],
  ),
  /** The pictures that the caller has uploaded for sessions. */
  allLiveSessionImages: publication('team', [], ['Images']),
  /** The whole session, if the caller may see the calendar on which it stands. */
  liveSessionById: publication('team', [idOf('LiveSessions').optional()], ['LiveSessions']),
}
