import { z } from 'zod'
import { day, done, id, idOf, list, method, MOST_CLIENTS, publication, text, type Shape } from './define'
import { sessionTypeCopy } from './sessionTypes'

const bookingLog = z.looseObject({
  clientId: id,
  canceled: z.boolean(),
  bookedBy: z.enum(['professional', 'client']).optional(),
  bookedDate: z.date().optional(),
  /** Whether the client came; unset until somebody has marked it. */
  assistance: z.boolean().optional(),
  /** Of the client's vouchers the one that has paid for it. */
  voucherId: z.string().optional(),
  /** The one that has its session back since the booking was cancelled. */
  returnedVoucherId: z.string().optional(),
})

/** A session that clients take part in, online or face to face. */
export const liveSessionShape = z.looseObject({
  _id: id,
  /** The professional id of whoever leads it. */
  owner: id,
  title: z.string(),
  details: z.string().optional(),
  date: z.date(),
  /** In minutes. */
  duration: z.number(),
  sessionType: z.enum(['online', 'face2face']),
  categorySession: sessionTypeCopy.optional(),
  joinURL: z.string().optional(),
  /** "live" for a meeting, "session" for a video of the library. */
  source: z.string().optional(),
  location: z.string().optional(),
  image: z.string().optional(),
  /** Clients can book it. */
  public: z.boolean().optional(),
  useVoucher: z.boolean().optional(),
  /** Client ids. */
  participants: z.array(z.string()).optional(),
  participantsLog: z.array(bookingLog).optional(),
  /** The user ids of clients who wait for a place. */
  clientsQueue: z.array(z.string()).optional(),
  /** How many can take part; without one, everybody. */
  limit: z.union([z.number(), z.string()]).optional(),
  /** Whose clients can book it: "public" for everybody, else the ids of tags. */
  tags: z.union([z.literal('public'), z.array(z.string())]).optional(),
  tagsLogic: z.enum(['and', 'or']).optional(),
  /** The same for all dates of a series. */
  repeatSession: z.string().optional(),
  /** The program that has brought it. */
  programOrigin: z.string().optional(),
  /** The offer of hours of which a client has booked one. */
  fromAppointment: z.string().optional(),
  removed: z.boolean().optional(),
  createdAt: z.date().optional(),
  updatedAt: z.date().optional(),
})
export type LiveSession = Shape<typeof liveSessionShape>

/** What the other things on an agenda have in common with a session. */
const onAgenda = {
  /** The professional id of whoever has it on the agenda. */
  owner: id,
  title: z.string(),
  details: z.string().optional(),
  /** Of what takes the whole day. */
  day: day.optional(),
  date: z.date(),
  removed: z.boolean().optional(),
  createdAt: z.date().optional(),
  updatedAt: z.date().optional(),
}

/** A meeting of the team. */
export const calEventProfShape = z.looseObject({
  _id: idOf('CalEventsProf'),
  ...onAgenda,
  /** In minutes; -1 for a whole day. */
  duration: z.number(),
  /** Professional ids, without the owner's. */
  participants: z.array(z.string()).optional(),
  visibilityPublic: z.boolean().optional(),
  sessionType: z.enum(['online', 'face2face']).optional(),
  url: z.string().optional(),
  location: z.string().optional(),
  /** The same for all dates of a series. */
  repeatEvent: z.string().optional(),
})
export type CalEventProf = Shape<typeof calEventProfShape>

export const reminderShape = z.looseObject({
  _id: idOf('Reminders'),
  ...onAgenda,
  /** In minutes; 0 for a whole day, whose date is its noon. */
  duration: z.number(),
  allDay: z.boolean().optional(),
  /** Who of the team is reminded, the owner always. */
  professionals: z.array(z.string()),
  /** The clients who are reminded or, with `inverseSearch`, the only ones who are not. */
  participants: z.array(z.string()).optional(),
  inverseSearch: z.boolean().optional(),
  /** The ids of tags: whoever has one of them is reminded, too. */
  clientsTag: z.array(z.string()).optional(),
  repeatReminder: z.string().optional(),
})
export type Reminder = Shape<typeof reminderShape>

export const privateEventShape = z.looseObject({
  _id: idOf('PrivateEvents'),
  ...onAgenda,
  duration: z.number(),
  /** What colleagues read: the title, or "bussy" for nothing but that somebody is not free. */
  publicName: z.string().optional(),
  location: z.string().optional(),
  /** The professional id of whoever put it on a colleague's agenda, until the colleague changes it. */
  madeBy: z.string().optional(),
  repeatPrivateEvent: z.string().optional(),
})
export type PrivateEvent = Shape<typeof privateEventShape>

export type AgendaItem = LiveSession | CalEventProf | Reminder | PrivateEvent

const bookableFor = z.union([z.literal('public'), list(idOf('Tags'), 200)])
/** The session keeps a copy of it. */
const chosenType = z.object({ _id: idOf('SessionTypes') })
const participants = list(idOf('Clients'), MOST_CLIENTS)
const minutes = z
  .number()
  .min(1)
  .max(24 * 60)
const places = z.union([z.number(), text(10)])
const sessionId = idOf('LiveSessions')
const memberId = idOf('Professionals')

const newSession = z.object({
  title: text(500),
  details: text().optional(),
  duration: minutes,
  sessionType: z.enum(['online', 'face2face']),
  categorySession: chosenType,
  /** Of the meeting or of the video; stored as `joinURL`. */
  url: text(2000).optional(),
  /** Stored as `source`. */
  sessionSource: z.enum(['live', 'session']).optional(),
  location: text(500).optional(),
  image: text(200).optional(),
  public: z.boolean().optional(),
  useVoucher: z.boolean().optional(),
  limit: places.optional(),
  participants: participants.optional(),
  repeatSession: text(100).optional(),
})
export type NewSession = Shape<typeof newSession>

const title = text(500)
const start = {
  /** With it, what takes the whole day needs no time zone. */
  day: day.optional(),
  date: z.date(),
  duration: z
    .number()
    .min(0)
    .max(24 * 60),
}
const seriesId = text(100)
const members = list(memberId, 500)
const timeZone = text(100)
const clientTags = list(idOf('Tags'), 200)

const newCalEventProf = z.object({
  title,
  details: text().optional(),
  ...start,
  duration: start.duration.or(z.literal(-1)),
  participants: members.optional(),
  visibilityPublic: z.boolean().optional(),
  sessionType: z.enum(['online', 'face2face']).optional(),
  url: text(2000).optional(),
  location: title.optional(),
  repeatEvent: seriesId.optional(),
})
const newReminder = z.object({
  title,
  details: text().optional(),
  ...start,
  allDay: z.boolean().optional(),
  owner: memberId.optional(),
  professionals: members.optional(),
  participants: participants.optional(),
  repeatReminder: seriesId.optional(),
})
const newPrivateEvent = z.object({
  title,
  details: text().optional(),
  ...start,
  owner: memberId.optional(),
  publicName: title.optional(),
  location: title.optional(),
  repeatPrivateEvent: seriesId.optional(),
})

/** Whom the editor began with: only who was added or taken out since changes, whoever has joined meanwhile stays. */
const startedWith = {
  oldParticipants: list(text(64), MOST_CLIENTS).optional(),
  oldProfessionals: list(text(64), 500).optional(),
}
/** Of an edit: what is not sent stays. The copy of an item leaves the item as it is, and belongs to no series. */
const asCopy = { duplicate: z.boolean().optional(), ...startedWith }
/** Moves every date of a series by as much as this one, on the clocks of the time zone. */
const onClocks = { timezone: timeZone.optional(), ...startedWith }

const editedSession = z.object({
  _liveSessionId: sessionId,
  _dateForCalEvent: z.date().optional(),
  _dateTime: z.date().optional(),
  _timezone: timeZone.optional(),
  _title: text(500).optional(),
  _details: text().optional(),
  _duration: minutes.optional(),
  _url: text(2000).optional(),
  _sessionType: z.enum(['online', 'face2face']).optional(),
  _sessionSource: z.enum(['live', 'session']).optional(),
  _sessionIsPublic: z.boolean().optional(),
  _sessionLimit: places.optional(),
  _useVoucher: z.boolean().optional(),
  _location: text(500).optional(),
  _participants: participants.optional(),
  _inverseSearch: z.boolean().optional(),
  _clientsTag: clientTags.optional(),
  _tagsSelected: bookableFor.optional(),
  _tagsLogic: z.enum(['and', 'or']).optional(),
  image: text(200).optional(),
  categorySession: chosenType.optional(),
  profId: memberId.optional(),
  ...startedWith,
})

export const methods = {
  /**
   * Makes the session, puts it on the calendars of those who take part, and gives its id. With `_inverseSearch`, `participants` are those who stay out. The date
   * stands in both places; the log of bookings is the server's own. For a client it books a slot of an offer: then
   * `_appointment` says what the session is, and the rest does not count.
   */
  createMeeting: method(
    ['accessSessions', 'client'],
    [
      z.object({
        _tagsSelected: bookableFor,
        _liveSessionPayload: newSession,
        _dateForCalEvent: z.date(),
        _dateTime: z.date(),
        _timezone: text(100).optional(),
        /** Who leads it, when it is not the caller. */
        _profId: memberId.optional(),
        _tagsLogic: z.enum(['and', 'or']).optional(),
        _inverseSearch: z.boolean().optional(),
        /** Whoever has one of these tags takes part, in place of `participants`. */
        _clientsTag: clientTags.optional(),
        _appointment: idOf('Appointments').optional(),
        /** Of the client's vouchers the one that pays. */
        _selectedVoucher: text(64).optional(),
      }),
    ],
    id,
  ),
  /**
   * Changes what is sent and keeps the rest; the calendars of all who take part follow, and they hear of a new time,
   * whichever method has changed it. Answers "noDate" when the
   * date stays, else the session.
   */
  editMeeting: method('team', [editedSession], z.union([z.literal('noDate'), liveSessionShape])),
  /** The same for all sessions of a series, which move by as much as this one. */
  updateRepeatSessions: method('team', [editedSession.extend({ _repeatSession: seriesId })], done),
  /** Another time or length for one session, or a copy of it there. Gives the session, or the copy. */
  editMeetingDate: method(
    'team',
    [
      z.object({
        _liveSessionId: sessionId,
        _dateTime: z.date().optional(),
        _duration: minutes.optional(),
        ...asCopy,
      }),
    ],
    liveSessionShape,
  ),
  /** The same for all sessions of a series. */
  editRecurrentMeeting: method(
    'team',
    [
      z.object({
        _liveSessionId: sessionId,
        _repeatSession: seriesId,
        _dateTime: z.date().optional(),
        _duration: minutes.optional(),
        ...onClocks,
      }),
    ],
    done,
  ),
  /**
   * Ends the session for everybody, or with its `repeatSession` the whole series; what clients have reported of it
   * stays with them. With "undo" it was made by mistake, and nobody is told.
   */
  deleteMeeting: method('team', [sessionId, seriesId.optional(), z.literal('undo').optional()], done),

  /** Gives the id, like those that make the other kinds. The second argument says whose agenda it stands on. */
  createCalEventProf: method('team', [newCalEventProf, memberId.optional()], id),
  editCalEventProf: method(
    'team',
    [
      z.object({
        calEventProfId: idOf('CalEventsProf'),
        calEventProf: newCalEventProf.partial().extend({ owner: memberId.optional() }),
        ...asCopy,
      }),
    ],
    done,
  ),
  editRecurrentCalEventProf: method(
    'team',
    [
      z.object({
        calEventProfId: idOf('CalEventsProf'),
        calEventProfRepeat: seriesId,
        calEventProfUpdated: newCalEventProf.partial().extend({ owner: memberId.optional() }),
        ...onClocks,
      }),
    ],
    done,
  ),
  deleteCalEventProf: method('team', [idOf('CalEventsProf'), seriesId.optional()], done),

  /** With `inverseSearch`, `participants` are those who stay out; with tags, whoever has one of them is reminded. */
  createReminder: method(
    'team',
    [
      z.object({
        reminder: newReminder,
        inverseSearch: z.boolean().optional(),
        clientsTag: clientTags.optional(),
      }),
    ],
    id,
  ),
  editReminder: method(
    'team',
    [
      z.object({
        reminder: newReminder
          .partial()
          .extend({ _id: idOf('Reminders'), inverseSearch: z.boolean().optional() }),
        _clientsTag: clientTags.optional(),
        fromPreview: z.boolean().optional(),
        ...asCopy,
      }),
    ],
    done,
  ),
  editRecurrentReminder: method(
    'team',
    [
      z.object({
        reminderId: idOf('Reminders'),
        reminderRepeat: seriesId,
        reminderUpdated: newReminder.partial().extend({ inverseSearch: z.boolean().optional() }),
        _clientsTag: clientTags.optional(),
        ...onClocks,
      }),
    ],
    done,
  ),
  deleteReminders: method('team', [idOf('Reminders'), seriesId.optional()], done),

  createPrivateEvent: method('team', [newPrivateEvent], id),
  editPrivateEvent: method(
    'team',
    [z.object({ privateEvent: newPrivateEvent.partial().extend({ _id: idOf('PrivateEvents') }), ...asCopy })],
    done,
  ),
  editRecurrentPrivateEvent: method(
    'team',
    [
      z.object({
        privateEventId: idOf('PrivateEvents'),
        privateEventRepeat: seriesId,
        privateEventUpdated: newPrivateEvent.partial(),
        ...onClocks,
      }),
    ],
    done,
  ),
  deletePrivateEvent: method('team', [idOf('PrivateEvents'), seriesId.optional()], done),
}

/** A stretch of time without its end, and the professionals whose calendars are meant. */
const calendars = [z.date().optional(), z.date().optional(), members.optional()] as const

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
  allLiveSessionsByMonth: publication('team', calendars, ['LiveSessions']),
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
        startDate: z.date(),
        /** Itself outside. */
        endDate: z.date(),
        options: sessionFilter.optional(),
        limit: z.int().min(1).max(MOST_CLIENTS).optional(),
      }),
    ],
    ['LiveSessions'],
    ['sessionsAllCount', 'minutes', 'participants'],
  ),
  /**
   * What is not over yet by its time, or what is over with the latest first, as many as the number says, of these
   * calendars. The count tells how many there are in all.
   */
  allLiveSessions: publication(
    'team',
    [z.boolean(), z.int().min(1).max(MOST_CLIENTS), members.optional()],
    ['LiveSessions'],
    ['allLiveSessionsCount'],
  ),
  /** The pictures that the caller has uploaded for sessions. */
  allLiveSessionImages: publication('team', [], ['Images']),
  /** The whole session, for whoever may see the calendar on which it stands. */
  liveSessionById: publication('team', [sessionId.optional()], ['LiveSessions']),
}
