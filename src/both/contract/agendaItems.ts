import { z } from 'zod'
import { clientTags, participants, places, seriesId } from './agendaFields'
import {
  added,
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

/** One line of what has happened to the sessions of a team. */
export const sessionActivityShape = z.looseObject({
  _id: idOf('ActivityHistory'),
  /** The owner of the team. */
  professionalId: id,
  type: z.enum(['create', 'delete', 'edit', 'book', 'cancel', 'queue_up', 'queue_down']),
  doneBy: z.enum(['professional', 'client']),
  /** Who of the team has done it. */
  ownerName: z.string().optional(),
  clientId: id.optional(),
  clientName: z.string().optional(),
  /** The whole series was deleted. */
  recurrent: z.boolean().optional(),
  beforeEdited: z
    .object({ title: z.string(), date: moment, participants: z.array(z.string()).optional() })
    .optional(),
  /** As it was afterwards. */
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

/** Those who take part, who wait for a place, who no longer come, and who could book. */
const tab = z.enum(['booked', 'queue', 'canceled', 'all'])
export type SessionTab = Shape<typeof tab>

const price = z.object({
  voucher: z.string().optional(),
  isOfNext: z.boolean(),
  /** Whoever gave the place up too late has paid for it. */
  isPaid: z.boolean().optional(),
})
export type PriceOfPlace = Shape<typeof price>

const page = added(z.int().min(1).max(MOST_CLIENTS), 20)
const search = text(200)

export const methods = {
  /** Marks who came. Only these marks change. */
  assistanceSessionBooked: method(
    'team',
    [sessionId, list(z.object({ clientId, assistance: added(z.boolean()) }), MOST_CLIENTS)],
    done,
  ),
  /** The client's voucher that would pay for the session; without one, perhaps the next pack. */
  voucherForSession: method('team', [sessionId, clientId], price),
  /**
   * Of those who are to take part in a session that takes vouchers, and do not yet, whose vouchers will not pay: for all
   * its dates, of a new series the later ones as `dates`, of a stored one by `seriesId`. A copy asks for all anew. `left` tells for how many of
   * them each of those who are named has sessions.
   */
  clientsWithoutVoucher: method(
    'team',
    [
      z.object({
        _id: sessionId.optional(),
        ...{ participants, inverseSearch: z.boolean().optional(), clientsTag: clientTags.optional() },
        ...{ date: moment, categorySession: z.object({ _id: idOf('SessionTypes') }) },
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
   * Of a stored session, or of what is to come of its series: how many dates would have more participants than places after
   * an edit, whoever has booked meanwhile, and how many there would be on the fullest of them.
   */
  datesOverLimit: method(
    'team',
    [
      z.object({
        ...{ _id: sessionId, seriesId: seriesId.optional(), limit: places },
        ...{ participants, inverseSearch: z.boolean().optional(), clientsTag: clientTags.optional() },
        oldParticipants: participants,
      }),
    ],
    z.object({ dates: z.number(), most: z.number() }),
  ),
  /**
   * Books a client in, also when the session is full. One who takes part already keeps the booking. With "undo" a
   * cancellation is taken back: the booking is again as it was.
   */
  addLiveSessionClient: method('team', [sessionId, clientId, z.literal('undo').optional()], done),
  cancelLiveSessionClientVoucher: method('team', [sessionId, clientId], done),
  /** In how many sessions to come a client has a place. */
  countPlacesToCome: method('team', [clientId], z.number()),
  addReminder: method(
    'team',
    [idOf('Reminders'), z.union([clientId, memberId]), z.enum(['client', 'professional'])],
    done,
  ),
  addMeetingToCol: method('team', [idOf('CalEventsProf'), memberId], done),
  /**
   * The names of those who take part in something, also of clients whom a colleague looks after; for a copy only of
   * those whom the caller can take along.
   */
  getParticipantsEvent: method(
    'team',
    [z.object({ clientsIds: list(clientId, MOST_CLIENTS), forCopy: z.boolean().optional() })],
    z.array(participant),
  ),
  /**
   * The names of those whom no mail tells what becomes of a place: they have no address, or one that nobody has confirmed
   * yet. Of sessions those who take part, also in what is to come of their series, or follows on them.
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
  /** The first of the caller's clients whose names match, without those who are left out. */
  getClientsInfo: method('team', [search, list(clientId, MOST_CLIENTS)], z.array(participant)),
}

/** What of the history is wanted. A question without an answer leaves everything in. */
const historyFilter = z.object({
  clients: list(clientId, 200).optional(),
  /** On whose calendars the sessions stand. */
  members: list(memberId, 200).optional(),
  types: list(idOf('SessionTypes'), 200).optional(),
  modes: list(z.enum(['face2face', 'online']), 2).optional(),
  actions: list(sessionActivityShape.shape.type, 7).optional(),
  doneBy: sessionActivityShape.shape.doneBy.optional(),
})
export type HistoryFilter = Shape<typeof historyFilter>

export const publications = {
  /**
   * What has happened to the sessions, the newest first, from one day to another where the reader is. Whoever may
   * not see the calendars of others reads only of the own one.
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
  /** An item of the agenda that is no session, for whoever sees a calendar on which it stands. */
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
  /** By their names. `clientsAllCount` says how many the search finds, the others how many each tab holds. */
  clientsAssignedSessions: publication(
    'team',
    [page, added(search, ''), tab, sessionId],
    ['Clients'],
    ['clientsAllCount', 'booked', 'queue', 'canceled', 'all'],
  ),
  /** Of these clients, those whose place in the session no voucher will pay as things stand. */
  clientsWithUnpaidPlace: publication('team', [sessionId, list(clientId, 500)], ['Clients']),
  /** The last sessions in which a client has a place that no voucher has paid or will pay. */
  unpaidSessionsOf: publication('team', [clientId], ['LiveSessions']),
  /** The clients who are reminded. */
  clientsAssignedReminder: publication('team', [page, idOf('Reminders')], ['Clients'], ['clientsAllCount']),
}
