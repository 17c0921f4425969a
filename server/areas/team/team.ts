import type { Professional } from '@/both/contract/core'
import { defineMethods } from '../../connection/methods'
import { OF_PROFESSIONALS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { membersOf, ownerOnly, presentMembers, teamMember, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { calculatedClients, NOT_ARCHIVED } from '../sharing'
import { handOverWork, takeUnassignedClients } from './memberRemoval'

export const methods = defineMethods({
  findTeamProf(caller, professionalId) {
    if (professionalId !== teamOf(caller)) refuse('notAllowed')
    return db.Professionals.findOne(professionalId, OF_PROFESSIONALS.forTeam)
  },
  allCollaborators(caller, requested) {
    const member = db.Professionals.findOne(
      'profId' in requested ? { _id: requested.profId } : { userId: requested.userId },
    )
    const teamId = member?.subscriptionData?.teamProfessional ?? member?._id
    if (teamId !== teamOf(caller)) refuse('notAllowed')
    const present = {
      'subscriptionData.teamProfessional': teamId,
      'subscriptionData.status': { $ne: 'canceled' },
    }
    return db.Professionals.find(present, OF_PROFESSIONALS.forTeam).map(found => ({
      ...found,
      subscriptionData: { ...found.subscriptionData, ...activityOf(found) },
      calculatedClients: calculatedClients(found._id),
    }))
  },
  formerCollaborators(caller) {
    const present = new Set(presentMembers(teamOf(caller)))
    return membersOf(teamOf(caller)).filter(id => !present.has(id))
  },
  deleteCollaborator(caller, collaboratorId) {
    const owner = ownerOnly(caller)
    const { _id } = teamMember(owner._id, collaboratorId)
    if (_id === owner._id) refuse('notAllowed')
    if (db.Clients.count({ ...NOT_ARCHIVED, 'subscriptionData.collaboratorId': _id })) refuse('hasClients')
    handOverWork(_id, owner)
    // This change also signs the person out on all devices.
    db.Professionals.change(_id, former => {
      former.subscriptionData = { ...former.subscriptionData, status: 'canceled', archived: true }
    })
    takeUnassignedClients(owner._id)
  },
  withdrawInvitation(caller, guestId) {
    const guest = db.Guests.findOne({ _id: guestId, professionalId: teamOf(caller) })
    if (guest?.enrolledAt) refuse('hasJoined')
    if (guest) db.Guests.remove(guestId)
  },
})

const average = (shares: (number | undefined)[]) => {
  const known = shares.filter(share => share !== undefined)
  return known.length ? Math.round(known.reduce((sum, share) => sum + share, 0) / known.length) : 0
}

/** Returns when a member has last used the application, and the average compliance of this member's clients. */
function activityOf({ _id, userId }: Professional) {
  const own = { ...NOT_ARCHIVED, 'subscriptionData.collaboratorId': _id }
  const shares = db.Clients.find(own, { fields: { 'subscriptionData.compliance': 1 } }).map(
    ({ subscriptionData }) => subscriptionData?.compliance,
  )
  const [latest] = userId ? db.Activity.find({ userId }, { sort: { date: -1 }, limit: 1 }) : []
  return {
    lastActivity: latest?.date,
    compliance: {
      week: average(shares.map(share => share?.week)),
      month: average(shares.map(share => share?.month)),
    },
  }
}
