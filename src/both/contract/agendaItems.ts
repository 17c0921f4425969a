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
  /** The owner of the team. */
  professionalId: id,
  type: z.enum(['create', 'delete', 'edit', 'book', 'cancel', 'queue_up', 'queue_down']),
  doneBy: z.enum(['professional', 'client']),
  /** The name of the team member who did it. */
  ownerName: z.string().optional(),
  clientId: id.optional(),
  clientName: z.string().optional(),
  /** The whole series was deleted. */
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
})

/** The tabs of a session: the clients who take part, who wait for a place, who have canceled, and all who may book. */
const tab = z.enum(['booked', 'queue', 'canceled', 'all'])
export type SessionTab = Shape<typeof tab>

const price = z.object({
  voucher: z.string().optional(),
  isOfNext: z.boolean(),
  /** The client has canceled a place in this session too late, and so has already paid for it. */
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
   * Returns the voucher that would pay for the session. `isOfNext`: not this voucher, but its next renewal would pay.
   */
  voucherForSession: method('team', [sessionId, clientId], price),
  /**
   * Returns the clients who would get a place in a new or edited session, but have no voucher that pays for it on every
   * date. For a new series, `dates` are the later dates. For a stored one, the server finds them by `seriesId`. Present
   * participants of a session that takes vouchers are left out, unless the session is copied (`forCopy`). In the
   * result, `count` is the number of these clients, `names` has the first ten, and `dates` is the number of dates.
   * `left` has the number of dates for which each client in `names` can pay.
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
   * Returns on how many dates a session would have more participants than places after an edit, and the highest number
   * of participants on these dates. People who have booked in the meantime are included. With `seriesId`, the following
   * dates of the series are included.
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
    z.object({ dates: z.number(), most: z.number() }),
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
  /** Returns the names of participants. `forCopy`: only of those whom the caller may add to a copy of the item. */
  getParticipantsEvent: method(
    'team',
    [z.object({ clientsIds: list(clientId, MOST_CLIENTS), forCopy: z.boolean().optional() })],
    z.array(participant),
  ),
  /**
   * Returns the names of clients who get no mail when their place changes, because they have no email address, or none
   * that is confirmed. For sessions, all participants are checked. `ofSeries` adds the other future dates of their
   * series, or only the following ones.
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
  /** Searches the caller's clients by name, except those in the list. Returns only the first matches. */
  getClientsInfo: method('team', [search, list(clientId, MOST_CLIENTS)], z.array(participant)),
}

/** Filters the history. A missing or empty list does not filter. */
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
   * The history of the sessions, newest first. Both days are included, and begin at midnight in the time zone of the
   * reader. Collaborators who may not see the calendars of colleagues only get the history of their own sessions.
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
  /** An item of the agenda that is not a session, if the caller may see a calendar that contains the item. */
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
   * The clients in one of the tabs of a session. Sorted by name, or in `queue` by how long they have waited.
   * `clientsAllCount` is the number of clients whom the search finds. The other counts are the number of clients in
   * each tab.
   */
  clientsAssignedSessions: publication(
    'team',
    [page, addedLater(search, ''), tab, sessionId],
    ['Clients'],
    ['clientsAllCount', 'booked', 'queue', 'canceled', 'all'],
  ),
  /** Those of the given clients for whose place no voucher will pay, neither a present one nor its next renewal. */
  clientsWithUnpaidPlace: publication('team', [sessionId, list(clientId, 500)], ['Clients']),
  /**
   * Sessions in which the client has a place, but no voucher that will pay for it. Only the first one and the last ones
   * are sent.
   */
  unpaidSessionsOf: publication('team', [clientId], ['LiveSessions']),
  /** The clients to whom a reminder applies. */
  clientsAssignedReminder: publication('team', [page, idOf('Reminders')], ['Clients'], ['clientsAllCount']),
}
