import { z } from 'zod'
import { clientTags, members } from './agendaFields'
import { idOf, list, moment, MOST_CLIENTS, publication, type Shape } from './define'
import type { LiveSession } from './liveSessions'
import type { CalEventProf, PrivateEvent, Reminder } from './teamItems'

export type AgendaItem = LiveSession | CalEventProf | Reminder | PrivateEvent

/** A stretch of time without its end, and the professionals whose calendars are meant. */
const calendars = [moment.optional(), moment.optional(), members.optional()] as const

const ticked = z.literal(true).optional()
/** Which sessions a list shows. Of several ticks for one question any is enough, and without one all are meant. */
const sessionFilter = z.object({
  /** Whose calendars. */
  colabs: members,
  online: ticked,
  presential: ticked,
  /** By a video of the library, or by a link. */
  session: ticked,
  live: ticked,
  reservable: ticked,
  'no-reservable': ticked,
  /** The ids of the tags whose clients can book. */
  tags: clientTags.optional(),
  usevoucher: z.boolean().optional(),
  hasSpace: z.boolean().optional(),
  /** The ids of their types. */
  categorySession: list(idOf('SessionTypes'), 200).optional(),
})
export type SessionFilter = Shape<typeof sessionFilter>

/**
 * What begins in the range and belongs to one of the calendars, without the log of bookings, which
 * `liveSessionById` delivers. Collaborators see those of others where the team's owner lets them.
 */
export const publications = {
  /** With the names by which sessions with one person are known, as all lists of sessions. */
  allLiveSessionsByMonth: publication('team', calendars, ['LiveSessions', 'Clients']),
  /** Also those that somebody only attends. */
  allCalEventsProfByMonth: publication('team', calendars, ['CalEventsProf']),
  /** Of whoever is reminded. */
  allRemindersProfByMonth: publication('team', calendars, ['Reminders']),
  /** Of others only when they are not free, and the name that they want it to have. */
  allPrivateEventsProfByMonth: publication('team', calendars, ['PrivateEvents']),
  /** By their date, as many as the limit says; how many match altogether, how long they take, and who takes part. */
  sessionsInRange: publication(
    'team',
    [
      z.object({
        startDate: moment,
        /** Itself outside. */
        endDate: moment,
        options: sessionFilter.optional(),
        limit: z.int().min(1).max(MOST_CLIENTS).optional(),
      }),
    ],
    ['LiveSessions', 'Clients'],
    ['sessionsAllCount', 'minutes', 'participants'],
  ),
  /**
   * What is not over yet by its time, or what is over with the latest first, as many as the number says, of these
   * calendars. The count tells how many there are in all.
   */
  allLiveSessions: publication(
    'team',
    [z.boolean(), z.int().min(1).max(MOST_CLIENTS), members.optional()],
    ['LiveSessions', 'Clients'],
    ['allLiveSessionsCount'],
  ),
  /** The pictures that the caller has uploaded for sessions. */
  allLiveSessionImages: publication('team', [], ['Images']),
  /** The whole session, for whoever may see the calendar on which it stands. */
  liveSessionById: publication('team', [idOf('LiveSessions').optional()], ['LiveSessions']),
}
