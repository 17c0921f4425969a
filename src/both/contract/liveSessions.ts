import { z } from 'zod'
import {
  asCopy,
  clientTags,
  memberId,
  ofSeries,
  onClocks,
  otherDates,
  participants,
  places,
  seriesId,
  startedWith,
  timeZone,
} from './agendaFields'
import { done, id, idOf, list, method, moment, text, type Shape } from './define'
import { sessionTypeCopy } from './sessionTypes'

const bookingLog = z.looseObject({
  clientId: id,
  canceled: z.boolean(),
  bookedBy: z.enum(['professional', 'client']).optional(),
  bookedDate: moment.optional(),
  /** Whether the client came; unset until somebody has marked it. */
  assistance: z.boolean().optional(),
  /** Of the client's vouchers the one that has paid for it. */
  voucherId: z.string().optional(),
  /** Under which the voucher remembers it. */
  redeemId: z.string().optional(),
  /** The one that has its session back since the booking was cancelled. */
  returnedVoucherId: z.string().optional(),
  /** The one that has paid, though the place was given up: too late. */
  lateVoucherId: z.string().optional(),
  /** What pays was spent on giving up the place too late: it pays for whoever takes it again, but does not come back. */
  wasLate: z.boolean().optional(),
  /** No pack has paid yet: the next one that can does. Without this and `voucherId`, the place is free. */
  awaitsVoucher: z.boolean().optional(),
  /** The one whose next renewal is to pay, as the client has chosen. */
  nextOfVoucherId: z.string().optional(),
  /** Worked out for whoever has the place: giving it up is free until the session begins. */
  isFreeToLeave: z.boolean().optional(),
})

/** A session that clients take part in, online or face to face. */
export const liveSessionShape = z.looseObject({
  _id: id,
  /** The professional id of whoever leads it. */
  owner: id,
  title: z.string(),
  details: z.string().optional(),
  date: moment,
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
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
  /** When the team has last put it at another time. */
  movedAt: moment.optional(),
  ...ofSeries,
})
export type LiveSession = Shape<typeof liveSessionShape>

const bookableFor = z.union([z.literal('public'), list(idOf('Tags'), 200)])
/** The session keeps a copy of it. */
const chosenType = z.object({ _id: idOf('SessionTypes') })
const minutes = z
  .number()
  .min(1)
  .max(24 * 60)
const sessionId = idOf('LiveSessions')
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

const editedSession = z.object({
  _liveSessionId: sessionId,
  _dateForCalEvent: moment.optional(),
  _dateTime: moment.optional(),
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
  /** Keeps the caller's account at the meeting service, for the code that the service has sent back. */
  connectZoomAccount: method('team', [text(200)], done),
  disconnectZoomAccount: method('team', [], done),
  testZoomAccountConnection: method('team', [], done),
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
        _dateForCalEvent: moment,
        _dateTime: moment,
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
      otherDates,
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
        _dateTime: moment.optional(),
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
        _dateTime: moment.optional(),
        _duration: minutes.optional(),
        ...onClocks,
      }),
    ],
    done,
  ),
  /**
   * Ends the session for everybody, or with its `repeatSession` the whole series; what clients have reported of it
   * stays with them.
   */
  deleteMeeting: method('team', [sessionId, seriesId.optional()], done),
}
