import type { Client, ProgramOfClient } from '@/both/contract/clients'
import type { CommunityGroup, GroupProgram } from '@/both/contract/community'
import { programsOf } from '@/both/groupRules'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { giverIn, isMember, looksAfter, originIn } from '../groups'
import { passEvents } from './assignments'
import { linkPosts, startOf } from './groupDays'

export const isOnCalendars = ({ addToCalendar, assignmentId }: GroupProgram) =>
  !!addToCalendar && !!assignmentId

/** The same program from the same day, by another group that the client belongs to. */
function findOther(client: Client, { idProgram, timeZone, startDate }: ProgramOfClient) {
  const start = dayIn(timeZone, startDate)
  const isSame = (group: CommunityGroup) => (entry: GroupProgram) =>
    entry.programId === idProgram &&
    isOnCalendars(entry) &&
    startOf(group, entry) === start &&
    looksAfter(giverIn(group, entry.by), client)
  for (const group of db.CommunityGroups.find({ owner: client.subscriptionData.professionalId })) {
    const entry = programsOf(group).find(isSame(group))
    if (entry && isMember(client, group)) return { group, assignmentId: entry.assignmentId! }
  }
  return undefined
}

/**
 * What one group no longer asks for stays on the calendar, as it is, while another one does. Tells whether it stays.
 * Belongs into a transaction.
 */
export function passToOther(client: Client, held: ProgramOfClient) {
  const other = findOther(client, held)
  if (!other) return false
  const { group, assignmentId } = other
  const { _id: clientId } = client
  passEvents(clientId, held.idClientProgram, { assignmentId, ofGroup: originIn(group) })
  db.Clients.change(clientId, draft => {
    // Of an earlier time in that group there may be a rest.
    draft.programs = draft.programs!.flatMap(each => {
      if (each.idClientProgram === assignmentId) return []
      return each.idClientProgram === held.idClientProgram ? { ...each, idClientProgram: assignmentId } : each
    })
  })
  linkPosts(clientId, group, held.idProgram)
  return true
}
