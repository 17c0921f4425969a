import type { Client, ProgramOfClient } from '@/both/contract/clients'
import type { CommunityGroup, GroupProgram } from '@/both/contract/community'
import { programsOf } from '@/both/groupRules'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { giverIn, isMember, looksAfter, groupReference } from '../groups'
import { reassignEvents } from './assignments'
import { linkPosts, firstDayInGroup } from './groupDays'

export const isOnCalendars = ({ addToCalendar, assignmentId }: GroupProgram) =>
  !!addToCalendar && !!assignmentId

/** Finds another group of the client that has this program with the same first day. */
function findOtherGroup(client: Client, { idProgram, timeZone, startDate }: ProgramOfClient) {
  const start = dayIn(timeZone, startDate)
  const isSameProgram = (group: CommunityGroup) => (entry: GroupProgram) =>
    entry.programId === idProgram &&
    isOnCalendars(entry) &&
    firstDayInGroup(group, entry) === start &&
    looksAfter(giverIn(group, entry.by), client)
  for (const group of db.CommunityGroups.find({ owner: client.subscriptionData.professionalId })) {
    const entry = programsOf(group).find(isSameProgram(group))
    if (entry && isMember(client, group)) return { group, assignmentId: entry.assignmentId! }
  }
  return undefined
}

/**
 * Keeps a program on the calendar of a client who leaves a group, if another group of the client has this program with
 * the same first day. The events then belong to the other group. Returns false if there is no such group. Call it
 * inside a transaction.
 */
export function moveToOtherGroup(client: Client, entry: ProgramOfClient) {
  const other = findOtherGroup(client, entry)
  if (!other) return false
  const { group, assignmentId } = other
  const { _id: clientId } = client
  reassignEvents(clientId, entry.idClientProgram, { assignmentId, ofGroup: groupReference(group) })
  db.Clients.change(clientId, draft => {
    // Removes the entry that may be left from an earlier membership in `group`.
    draft.programs = draft.programs!.flatMap(each => {
      if (each.idClientProgram === assignmentId) return []
      return each.idClientProgram === entry.idClientProgram
        ? { ...each, idClientProgram: assignmentId }
        : each
    })
  })
  linkPosts(clientId, group, entry.idProgram)
  return true
}
