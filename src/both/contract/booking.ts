import { z } from 'zod'
import {
  added,
  anything,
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
  /** Of the picture. */
  imgId: z.string().optional(),
})
export type SessionOwner = Shape<typeof sessionOwner>

const bookableFilter = z.object({
  spotsAvailable: z.enum(['spotsAvailable', 'noPlaces']).optional(),
  /** Their types' ids. */
  categorySession: list(idOf('SessionTypes'), 200).optional(),
  sessionType: z.enum(['face2face', 'online']).optional(),
})
export type BookableFilter = Shape<typeof bookableFilter>

export const methods = {
  /** Who leads a session of the client's trainers. */
  getOwnerInfo: method('client', [z.object({ _owner: idOf('Professionals') })], sessionOwner),
  /** Books a place for the caller, while there is one and booking is open. Gives the voucher that has paid. */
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
   * Gives the caller's place back. The last two say whether the session was full, which the server sees for itself,
   * and whether the voucher gets its session back: refused when it no longer does.
   */
  removeParticipantLiveSession: method(
    'client',
    [sessionId, clientId, z.boolean().optional(), z.boolean().optional()],
    done,
  ),
  /** Whoever waits is written to when a place is free. */
  addClientToLiveSessionQueue: method('client', [sessionId], done),
  removeClientOfLiveSessionQueue: method('client', [sessionId], done),
}

export const publications = {
  /**
   * What begins next, by its time: what the client can book or, with the third argument, has booked. With a date,
   * the sessions of the day that begins then, also those that are over. The count tells how many there are in all.
   */
  publicFutureLiveSessionsForClient: publication(
    'client',
    [
      added(z.int().min(1).max(1000), 20),
      added(z.union([z.literal('all'), moment]), 'all'),
      z.boolean().optional(),
      bookableFilter.optional(),
      // Older pages always send a date, and say with the last argument whether it was chosen.
      anything(100).optional(),
      anything(100).optional(),
      z.boolean().optional(),
    ],
    ['LiveSessions'],
    ['publicFutureLiveSessionsForClientCount'],
  ),
  /** A session that the client takes part in or can book. */
  singleLiveSession: publication('client', [sessionId.optional()], ['LiveSessions']),
  /** What the client's own calendar holds of a session. */
  calEventClientBookable: publication('client', [z.object({ _liveSessionId: sessionId })], ['CalEvents']),
  /** Of these clients those who share a session with the caller, where the business shows who comes. */
  allClientsInList: publication('client', [list(clientId, 500)], ['Clients']),
}
