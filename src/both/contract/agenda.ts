import { z } from 'zod'
import { done, id, idOf, list, method, MOST_CLIENTS, text, type Shape } from './define'
import { sessionTypeCopy } from './sessionTypes'

const bookingLog = z.looseObject({
  clientId: id,
  canceled: z.boolean(),
  bookedBy: z.enum(['professional', 'client']).optional(),
  bookedDate: z.date().optional(),
  /** Whether the client came; unset until somebody has marked it. */
  assistance: z.boolean().optional(),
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
  /** How many can take part; without one, everybody. */
  limit: z.union([z.number(), z.string()]).optional(),
  /** Whose clients can book it: "public" for everybody, else the ids of tags. */
  tags: z.union([z.literal('public'), z.array(z.string())]).optional(),
  tagsLogic: z.enum(['and', 'or']).optional(),
  /** The same for all dates of a series. */
  repeatSession: z.string().optional(),
  removed: z.boolean().optional(),
  createdAt: z.date().optional(),
  updatedAt: z.date().optional(),
})
export type LiveSession = Shape<typeof liveSessionShape>

/** Something to think of, for members of the team and for clients. */
export const reminderShape = z.looseObject({
  _id: id,
  owner: id,
  title: z.string(),
  details: z.string().optional(),
  /** At noon when it is for the whole day. */
  date: z.date(),
  allDay: z.boolean().optional(),
  /** In minutes. */
  duration: z.number().optional(),
  /** Client ids: whom it is for or, with `inverseSearch`, the only ones whom it is not for. */
  participants: z.array(z.string()).optional(),
  inverseSearch: z.boolean().optional(),
  /** The ids of tags: it is for whoever has one of them, too. */
  clientsTag: z.array(z.string()).optional(),
  removed: z.boolean().optional(),
})
export type Reminder = Shape<typeof reminderShape>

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

export const methods = {
  /**
   * Makes the session and gives its id. With `_inverseSearch`, `participants` are those who stay out. The date
   * stands in both places; the log of bookings is the server's own.
   */
  createMeeting: method(
    'accessSessions',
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
      }),
    ],
    id,
  ),
  /** Puts the session on the calendars of those who take part. */
  programLiveSession: method(
    'accessSessions',
    [z.object({ _dateForCalEvent: z.date(), _liveSessionId: sessionId, _profId: memberId.optional() })],
    done,
  ),
  /**
   * Changes what is sent and keeps the rest; the calendars of all who take part follow. Answers "noDate" when the
   * date stays, else the session.
   */
  editMeeting: method(
    'accessSessions',
    [
      z.object({
        _liveSessionId: sessionId,
        _dateForCalEvent: z.date().optional(),
        _dateTime: z.date().optional(),
        _timezone: text(100).optional(),
        _title: text(500).optional(),
        _details: text().optional(),
        _duration: minutes.optional(),
        _url: text(2000).optional(),
        _sessionType: z.enum(['online', 'face2face']).optional(),
        _sessionSource: z.enum(['live', 'session']).optional(),
        _sessionIsPublic: z.boolean().optional(),
        _sessionLimit: places.optional(),
        _location: text(500).optional(),
        _participants: participants.optional(),
        _inverseSearch: z.boolean().optional(),
        _tagsSelected: bookableFor.optional(),
        _tagsLogic: z.enum(['and', 'or']).optional(),
        image: text(200).optional(),
        categorySession: chosenType.optional(),
        profId: memberId.optional(),
      }),
    ],
    z.union([z.literal('noDate'), liveSessionShape]),
  ),
  /** Ends the session for everybody; what clients have reported of it stays with them. */
  deleteMeeting: method('accessSessions', [sessionId], done),
}
