import { wasTaken } from '../../connection/answers'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { OF_PROFESSIONALS, OF_USERS } from '../../rights/readable'
import { signedIn } from '../../rights/rights'
import { ownDocument } from '../../rights/shownPlan'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { recordActivity } from './activity'

export const methods = defineMethods({
  takenCalls: (caller, ids) => ids.filter(id => wasTaken(caller, id)),
  addPlayerId(caller, { playerId }) {
    // Browsers have no push id. They must not replace the id of the user's phone.
    if (!playerId) return
    const userId = signedIn(caller)
    // Another user may have used this phone before, without signing out.
    for (const { _id } of db.Users.find({ playerId, _id: { $ne: userId } }))
      db.Users.change(_id, user => delete user.playerId)
    db.Users.change(userId, user => (user.playerId = playerId))
    db.Tokens.change(caller.connection.tokenId!, signIn => (signIn.playerId = playerId))
  },
  registerActivityInApp(caller, _userId, userAgent, version, timeZone, offset) {
    recordActivity({ userId: signedIn(caller), userAgent, version, timeZone, offset, date: now() })
  },
})

// Pages subscribe to these publications before the user signs in, and stay subscribed. Visitors get no documents.
export const publications = definePublications({
  ownUser: ({ userId }) => (userId ? { Users: db.Users.find(userId, OF_USERS.owned) } : {}),
  professionalProfile: ({ userId }) =>
    userId ? { Professionals: db.Professionals.find({ userId }, OF_PROFESSIONALS.owned) } : {},
  teamProfessional: ({ role, teamId }) =>
    role === 'collaborator' && teamId
      ? { Professionals: db.Professionals.find(teamId, OF_PROFESSIONALS.forTeam) }
      : {},
  clientProfileByUserIdBasic: ({ userId }, requestedUserId) =>
    userId && userId === requestedUserId ? { Clients: ownDocument(userId) } : {},
  clientProfileByUserIdNutri: ({ userId }, requestedUserId) =>
    userId && userId === requestedUserId ? { Clients: ownDocument(userId) } : {},
  singleProfessionalForClient({ client }) {
    if (!client) return {}
    const { professionalId } = client.subscriptionData
    return { Professionals: db.Professionals.find(professionalId, OF_PROFESSIONALS.forClients) }
  },
})
