import { z } from 'zod'
import {
  addedLater,
  unknownValue,
  done,
  id,
  idOf,
  list,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'

const sessionId = idOf('LiveSessions')
const clientId = idOf('Clients')

const sessionOwner = z.object({
  _id: id,
  personalData: z.object({ name: z.string().optional(), surname: z.string().optional() }),
  imgId: z.string().optional(),
})
export type SessionOwner = Shape<typeof sessionOwner>

const bookableFilter = z.object({
  spotsAvailable: z.enum(['spotsAvailable', 'noPlaces']).optional(),
  /** The ids of the session types. */
  categorySession: list(idOf('SessionTypes'), 200).optional(),
  sessionType: z.enum(['face2face', 'online']).optional(),
})
export type BookableFilter = Shape<typeof bookableFilter>

export const methods = {
  /** Returns the name and the picture of a trainer in the client's team. */
  getOwnerInfo: method('client', [z.object({ _owner: idOf('Professionals') })], sessionOwner),
  /** Books a place for the caller. Throws if the session is full or closed. Returns the voucher that pays. */
  addNewParticipantLiveSession: method(
    'client',
    [
      z.object({
        liveSessionId: sessionId,
        clientId,
        dateForCalEvent: moment.optional(),
        selectedVoucher: text(64).optional(),
      }),
    ],
    z.looseObject({ id, name: z.string().optional() }).optional(),
  ),
  /**
   * Cancels the caller's place in a session. The third argument is ignored. The fourth argument is true if the client
   * expects that the session is returned to the voucher. In this case, the call throws if it is too late to return the
   * session.
   */
  removeParticipantLiveSession: method(
    'client',
    [sessionId, clientId, z.boolean().optional(), z.boolean().optional()],
    done,
  ),
  /** Adds the caller to the clients who wait for a place. These clients are notified when a place becomes free. */
  addClientToLiveSessionQueue: method('client', [sessionId], done),
  removeClientOfLiveSessionQueue: method('client', [sessionId], done),
}

export const publications = {
  /**
   * The present and future sessions that the signed-in client can book. Arguments: the maximum number; "all", or the
   * beginning of the only day that is requested; whether to send the client's booked sessions instead; and a filter.
   * Also sends the number of all matches.
   */
  publicFutureLiveSessionsForClient: publication(
    'client',
    [
      addedLater(z.int().min(1).max(1000), 20),
      addedLater(z.union([z.literal('all'), moment]), 'all'),
      z.boolean().optional(),
      bookableFilter.optional(),
      // Only pages of older versions send these arguments. The last argument is false if the user has not chosen a day.
      unknownValue(100).optional(),
      unknownValue(100).optional(),
      z.boolean().optional(),
    ],
    ['LiveSessions'],
    ['publicFutureLiveSessionsForClientCount'],
  ),
  /** A session that the client takes part in or can book. */
  singleLiveSession: publication('client', [sessionId.optional()], ['LiveSessions']),
  /** The event on the client's own calendar that belongs to a session. */
  calEventClientBookable: publication('client', [z.object({ _liveSessionId: sessionId })], ['CalEvents']),
  /**
   * The given clients who take part in a session that the caller can see. Nothing is sent if the business does not show
   * the participants of sessions.
   */
  allClientsInList: publication('client', [list(clientId, 500)], ['Clients']),
}
