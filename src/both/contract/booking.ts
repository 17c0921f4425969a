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
  /** The id of the picture. */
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
  /**
   * Returns the name and the picture of a member of the client's team, for example of the trainer who leads a session.
   */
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
   * Cancels the caller's place in a session. The third argument is ignored. The fourth tells whether the client expects
   * the session back on the voucher: if it is too late for that, the call throws.
   */
  removeParticipantLiveSession: method(
    'client',
    [sessionId, clientId, z.boolean().optional(), z.boolean().optional()],
    done,
  ),
  /** Adds the caller to the clients who wait for a place. They are notified when a place becomes free. */
  addClientToLiveSessionQueue: method('client', [sessionId], done),
  removeClientOfLiveSessionQueue: method('client', [sessionId], done),
}

export const publications = {
  /**
   * Sessions for the signed-in client. By default, the present and future ones that the client can book or, if the
   * third argument is true, has booked. If the second argument is a date, all sessions of the day that begins then,
   * including past ones. The count is the number of all matches.
   */
  publicFutureLiveSessionsForClient: publication(
    'client',
    [
      addedLater(z.int().min(1).max(1000), 20),
      addedLater(z.union([z.literal('all'), moment]), 'all'),
      z.boolean().optional(),
      bookableFilter.optional(),
      // Older pages always send a date. Their last argument tells whether the user has chosen it.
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
  /** The given clients who share a session with the caller, if the business shows participants. */
  allClientsInList: publication('client', [list(clientId, 500)], ['Clients']),
}
