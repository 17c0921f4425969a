import type { LiveSession } from '@/both/contract/agenda'
import { definePublications } from '../../connection/publications'
import { keep } from '../../connection/readable'
import { db } from '../../store/store'
import { clientOf, openSessions } from './openSessions'

/** What clients see of those who take part with them. */
const FELLOW = keep(['personalData.name', 'personalData.surname', 'personalData.nickName', 'imgId'])
const BOOKING = keep(['bookingPreferences'])

export const publications = definePublications({
  singleLiveSession: (caller, _id) => (_id ? { LiveSessions: openSessions(clientOf(caller), { _id }) } : {}),
  calEventClientBookable: (caller, { _liveSessionId }) => ({
    CalEvents: db.CalEvents.find({
      'payload._id': _liveSessionId,
      clientId: clientOf(caller)._id,
      removed: { $ne: true },
    }),
  }),
  allClientsInList(caller, ids) {
    const client = clientOf(caller)
    const business = db.Professionals.findOne(client.subscriptionData.professionalId, BOOKING)
    if (business?.bookingPreferences?.seeSessionAttendees !== 'all') return {}
    const shared = openSessions(client, { participants: { $in: ids } })
    const fellows = new Set(shared.flatMap(({ participants = [] }: LiveSession) => participants))
    const Clients = db.Clients.find({ _id: { $in: ids.filter(id => fellows.has(id)) } }, FELLOW)
    return { Clients, Images: db.Images.find({ _id: { $in: Clients.flatMap(({ imgId }) => imgId ?? []) } }) }
  },
})
