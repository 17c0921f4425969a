import { z } from 'zod'
import {
  singleEdit,
  clientTags,
  memberId,
  ofSeries,
  seriesEdit,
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
  /** Whether the client has attended. Missing until a team member has marked it. */
  assistance: z.boolean().optional(),
  /** The id of the client's voucher that has paid for the place. */
  voucherId: z.string().optional(),
  /** The id of the entry for this session in the voucher's `redeemDates`. */
  redeemId: z.string().optional(),
  /** The id of the voucher to which the session was returned when the booking was canceled. */
  returnedVoucherId: z.string().optional(),
  /**
   * The id of the voucher that has paid for a booking which was canceled too late. The voucher does not get the session
   * back.
   */
  lateVoucherId: z.string().optional(),
  /**
   * Whether the client has canceled too late and then booked again. The first payment stays valid, and is not returned
   * if the client cancels again.
   */
  wasLate: z.boolean().optional(),
  /**
   * Whether the client's place is still unpaid, and waits for a voucher. Without this field and without `voucherId`,
   * the place is free of charge.
   */
  awaitsVoucher: z.boolean().optional(),
  /**
   * Set if the client wants to pay with the next renewal of a voucher: the id of the voucher, or of the product that
   * includes the voucher.
   */
  nextOfVoucherId: z.string().optional(),
  /** Whether the client can cancel free of charge until the session begins. Not stored, only sent to the client. */
  isFreeToLeave: z.boolean().optional(),
})

/** A session that clients take part in, online or face to face. */
export const liveSessionShape = z.looseObject({
  _id: id,
  /** The professional id of the team member who leads the session. */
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
  /** Whether clients can book the session. */
  public: z.boolean().optional(),
  useVoucher: z.boolean().optional(),
  /** Client ids. */
  participants: z.array(z.string()).optional(),
  participantsLog: z.array(bookingLog).optional(),
  /** The user ids of clients who wait for a place. */
  clientsQueue: z.array(z.string()).optional(),
  /** How many clients can take part. Missing or empty: no limit. */
  limit: z.union([z.number(), z.string()]).optional(),
  /** "public": all clients can book. Otherwise, the ids of the tags that clients need. */
  tags: z.union([z.literal('public'), z.array(z.string())]).optional(),
  tagsLogic: z.enum(['and', 'or']).optional(),
  /** The id of the series, the same for all of its dates. */
  repeatSession: z.string().optional(),
  /** The id of the program that has created the session. */
  programOrigin: z.string().optional(),
  /** The id of the offer (`Appointments`) from which the client has booked this session. */
  fromAppointment: z.string().optional(),
  removed: z.boolean().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
  /** When the time of the session was last changed. */
  movedAt: moment.optional(),
  /** Whether the session was moved from a future time into the past, so that the clients read that it is canceled. */
  isMovedToPast: z.boolean().optional(),
  ...ofSeries,
})
export type LiveSession = Shape<typeof liveSessionShape>

const bookableFor = z.union([z.literal('public'), list(idOf('Tags'), 200)])
/** The type of the session. The server stores a copy of it in the session. */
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
  /** The address of the meeting or of the video. Stored as `joinURL`. */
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
  /**
   * Connects the caller's account at the video meeting service. The argument is the code that the service has issued.
   */
  connectZoomAccount: method('team', [text(200)], done),
  disconnectZoomAccount: method('team', [], done),
  testZoomAccountConnection: method('team', [], done),
  /**
   * Creates a session, adds it to the calendars of its participants, and returns its id. With `_inverseSearch`, all
   * clients take part except `participants`. `_dateForCalEvent` and `_dateTime` are the same date.
   * Clients call this method to book an hour that a trainer offers (`_appointment`). The server then also reads
   * `_dateTime` and `_selectedVoucher`, and ignores the rest.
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
        /** The professional id of the person who leads the session. Default: the caller. */
        _profId: memberId.optional(),
        _tagsLogic: z.enum(['and', 'or']).optional(),
        _inverseSearch: z.boolean().optional(),
        /** All clients with one of these tags take part, instead of `participants`. */
        _clientsTag: clientTags.optional(),
        _appointment: idOf('Appointments').optional(),
        /** The id of the voucher with which the client pays. */
        _selectedVoucher: text(64).optional(),
      }),
      otherDates,
    ],
    id,
  ),
  /**
   * Changes the fields that are sent, and updates the participants' calendars. If the time changes, the participants
   * are notified. Returns "noDate" if the time stays the same, otherwise the session.
   */
  editMeeting: method('team', [editedSession], z.union([z.literal('noDate'), liveSessionShape])),
  /** Like `editMeeting`, for a series. The following sessions move by as much as the edited session. */
  updateRepeatSessions: method('team', [editedSession.extend({ _repeatSession: seriesId })], done),
  /**
   * Changes the time or the duration of a session or, with `duplicate`, creates a changed copy. Returns the session or
   * the copy.
   */
  editMeetingDate: method(
    'team',
    [
      z.object({
        _liveSessionId: sessionId,
        _dateTime: moment.optional(),
        _duration: minutes.optional(),
        ...singleEdit,
      }),
    ],
    liveSessionShape,
  ),
  /** Like `editMeetingDate`, for a series. */
  editRecurrentMeeting: method(
    'team',
    [
      z.object({
        _liveSessionId: sessionId,
        _repeatSession: seriesId,
        _dateTime: moment.optional(),
        _duration: minutes.optional(),
        ...seriesEdit,
      }),
    ],
    done,
  ),
  /**
   * Cancels a session or, with the id of its series, also all future dates. Keeps the results that clients have
   * recorded.
   */
  deleteMeeting: method('team', [sessionId, seriesId.optional()], done),
}
