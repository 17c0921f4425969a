import { z } from 'zod'
import { clientTags, participants, places, seriesId } from './agendaFields'
import {
  addedLater,
  day,
  done,
  id,
  idOf,
  list,
  method,
  moment,
  MOST_CLIENTS,
  publication,
  text,
  type Shape,
} from './define'

/** An entry in the history of a team's sessions. */
export const sessionActivityShape = z.looseObject({
  _id: idOf('ActivityHistory'),
  /** The professional id of the team's owner. */
  professionalId: id,
  type: z.enum(['create', 'delete', 'edit', 'book', 'cancel', 'queue_up', 'queue_down']),
  doneBy: z.enum(['professional', 'client']),
  /** The name of the team member who changed the session. Undefined if a client made the change. */
  ownerName: z.string().optional(),
  clientId: id.optional(),
  clientName: z.string().optional(),
  /** Whether the entry is about several sessions of a series. */
  recurrent: z.boolean().optional(),
  beforeEdited: z
    .object({ title: z.string(), date: moment, participants: z.array(z.string()).optional() })
    .optional(),
  /** The session after the change. */
  liveSession: z.looseObject({ _id: id, title: z.string(), date: moment }),
  createdAt: moment,
})
export type SessionActivity = Shape<typeof sessionActivityShape>

const sessionId = idOf('LiveSessions')
const clientId = idOf('Clients')
const memberId = idOf('Professionals')

const participant = z.object({
  _id: id,
  personalData: z.object({ name: z.string().optional(), surname: z.string().optional() }),
  imgId: z.string().optional(),
  /** Only for clients whom the caller looks after. */
  tags: z.array(z.string()).optional(),
})

/** The tabs of a session: the clients who take part, who wait for a place, who have canceled, and all who may book. */
const tab = z.enum(['booked', 'queue', 'canceled', 'all'])
export type SessionTab = Shape<typeof tab>

const price = z.object({
  voucher: z.string().optional(),
  isOfNext: z.boolean(),
  /** Whether the client has already paid, because an earlier booking of this session was canceled too late. */
  isPaid: z.boolean().optional(),
})
export type PriceOfPlace = Shape<typeof price>

const page = addedLater(z.int().min(1).max(MOST_CLIENTS), 20)
const search = text(200)

export const methods = {
  /** Marks whether clients have attended the session. Clients who are not in the list keep their mark. */
  assistanceSessionBooked: method(
    'team',
    [sessionId, list(z.object({ clientId, assistance: addedLater(z.boolean()) }), MOST_CLIENTS)],
    done,
  ),
  /**
   * Returns how the client would pay for a place in the session. `voucher` is the name of the voucher that would pay.
   * `isOfNext` is true if a voucher that the client gets later would pay.
   */
  voucherForSession: method('team', [sessionId, clientId], price),
  /**
   * Checks a new or edited session before it is saved. Returns the clients who would get a place, but whose vouchers
   * cannot pay for all dates.
   * Arguments: for a new series, `dates` contains all dates except the first one. For a stored series, send `seriesId`
   * instead. With `forCopy`, participants of the original session are checked, too.
   * Result: `count` is the number of these clients, `names` contains the first ten, and `left` says how many dates each
   * of the ten can pay for. `dates` is the number of all dates.
   */
  clientsWithoutVoucher: method(
    'team',
    [
      z.object({
        _id: sessionId.optional(),
        participants,
        inverseSearch: z.boolean().optional(),
        clientsTag: clientTags.optional(),
        date: moment,
        categorySession: z.object({ _id: idOf('SessionTypes') }),
        dates: list(moment, 400).optional(),
        seriesId: seriesId.optional(),
        forCopy: z.boolean().optional(),
      }),
    ],
    z.object({
      count: z.number(),
      names: z.array(z.string()),
      dates: z.number(),
      left: z.array(z.number()),
    }),
  ),
  /**
   * Checks an edited session before it is saved. Returns on how many dates there would be more participants than
   * places, the highest number of participants on these dates, and the limit of places on the date with this number.
   * With `seriesId`, the following dates of the series are checked, too.
   */
  datesOverLimit: method(
    'team',
    [
      z.object({
        _id: sessionId,
        seriesId: seriesId.optional(),
        limit: places,
        participants,
        inverseSearch: z.boolean().optional(),
        clientsTag: clientTags.optional(),
        oldParticipants: participants,
      }),
    ],
    z.object({ dates: z.number(), most: z.number(), limit: z.number().optional() }),
  ),
  /** Books a place for a client, even if the session is full. "undo" restores a canceled booking as it was. */
  addLiveSessionClient: method('team', [sessionId, clientId, z.literal('undo').optional()], done),
  cancelLiveSessionClientVoucher: method('team', [sessionId, clientId], done),
  /** Returns in how many future sessions the client has a place. */
  countPlacesToCome: method('team', [clientId], z.number()),
  addReminder: method(
    'team',
    [idOf('Reminders'), z.union([clientId, memberId]), z.enum(['client', 'professional'])],
    done,
  ),
  addMeetingToCol: method('team', [idOf('CalEventsProf'), memberId], done),
  /**
   * Returns the names of participants. With `forCopy`, leaves out clients whom the caller may not add to a copy of the
   * item.
   */
  getParticipantsEvent: method(
    'team',
    [z.object({ clientsIds: list(clientId, MOST_CLIENTS), forCopy: z.boolean().optional() })],
    z.array(participant),
  ),
  /**
   * Returns the names of clients who get no mail about a change, because they have no confirmed email address. Checks
   * `clientsIds` and the participants of the sessions. `ofSeries` adds the participants of all dates of the series, or
   * only of the following dates.
   */
  clientsWithoutMail: method(
    'team',
    [
      z.object({
        clientsIds: list(clientId, MOST_CLIENTS).optional(),
        sessionIds: list(sessionId, 400).optional(),
        ofSeries: z.enum(['all', 'following']).optional(),
      }),
    ],
    z.array(z.string()),
  ),
  /**
   * Searches the caller's clients by name. Returns only the first matches, without the clients in the second argument.
   */
  getClientsInfo: method('team', [search, list(clientId, MOST_CLIENTS)], z.array(participant)),
}

/** Filters the history of the sessions. A missing or empty list does not filter. */
const historyFilter = z.object({
  clients: list(clientId, 200).optional(),
  /** The professionals who lead the sessions. */
  members: list(memberId, 200).optional(),
  types: list(idOf('SessionTypes'), 200).optional(),
  modes: list(z.enum(['face2face', 'online']), 2).optional(),
  actions: list(sessionActivityShape.shape.type, 7).optional(),
  doneBy: sessionActivityShape.shape.doneBy.optional(),
})
export type HistoryFilter = Shape<typeof historyFilter>

export const publications = {
  /**
   * The history of the sessions, newest first. Includes both `_sinceDate` and `_untilDate`. Collaborators only get the
   * history of their own sessions, unless they may see the calendars of colleagues.
   */
  professionalActivityHistory: publication(
    'team',
    [
      z.object({
        _limit: z.int().min(1).max(5000),
        _filter: historyFilter.optional(),
        _sinceDate: day.optional(),
        _untilDate: day.optional(),
      }),
    ],
    ['ActivityHistory'],
    ['profActivityHistoryAllCount'],
  ),
  /** A meeting, a reminder or a private event, if it is on a calendar that the caller may see. */
  agendaItemById: publication(
    'team',
    [
      z.object({
        calEventProf: idOf('CalEventsProf').optional(),
        reminder: idOf('Reminders').optional(),
        privateEvent: idOf('PrivateEvents').optional(),
      }),
    ],
    ['CalEventsProf', 'Reminders', 'PrivateEvents'],
  ),
  /**
   * The clients in one tab of a session, sorted by name. The tab `queue` is sorted by waiting time. `clientsAllCount`
   * is the number of matches. The other counts are the numbers of clients in each tab.
   */
  clientsAssignedSessions: publication(
    'team',
    [page, addedLater(search, ''), tab, sessionId],
    ['Clients'],
    ['clientsAllCount', 'booked', 'queue', 'canceled', 'all'],
  ),
  /** The given clients who will have no voucher to pay for their place in the session. */
  clientsWithUnpaidPlace: publication('team', [sessionId, list(clientId, 500)], ['Clients']),
  /**
   * The booked sessions for which the client will have no voucher. If there are too many to show, only the first
   * session and the latest sessions are sent.
   */
  unpaidSessionsOf: publication('team', [clientId], ['LiveSessions']),
  /** The clients to whom a reminder applies. */
  clientsAssignedReminder: publication('team', [page, idOf('Reminders')], ['Clients'], ['clientsAllCount']),
}
