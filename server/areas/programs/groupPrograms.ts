/** Adds programs to groups, and removes them. With `addToCalendar`, all members get the program on their calendars. */
import type { CommunityGroup, GroupProgram } from '@/both/contract/community'
import { programsOf } from '@/both/groupRules'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { professionalSide, teamOf } from '../../rights/rights'
import { defineBulkWork } from '../../work/bulkWork'
import type { LocalDay } from '../../time/plannedDays'
import { db } from '../../store/store'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'
import {
  giverIn,
  isMember,
  onGroupRemoval,
  onMembershipChange,
  groupReference,
  ownGroup,
  permitPublishing,
  plannedMembers,
} from '../groups'
import { giveProgram, removeClientProgram } from './assignments'
import { comingPrograms, linkPosts, postDueDays, firstDayInGroup } from './groupDays'
import './groupMoves'
import { moveToOtherGroup } from './otherGroups'
import { permitGiving, permitPrograms, permitTaking } from './permits'
import { offeredProgram } from './programs'

interface GroupAssignment {
  groupId: string
  assignmentId: string
}
const giving = defineBulkWork<GroupAssignment, string>(
  'groupProgram',
  ({ groupId, assignmentId }) =>
    clientId => {
      // Reads the group again for each member, because the program may be removed while this work is running.
      const group = db.CommunityGroups.findOne(groupId)
      const entry = group && programsOf(group).find(each => each.assignmentId === assignmentId)
      const program = entry && db.Programs.findOne(entry.programId)
      if (!program || !isMember({ _id: clientId }, group)) return
      const [by, start, ofGroup] = [
        giverIn(group, entry.by),
        firstDayInGroup(group, entry),
        groupReference(group),
      ]
      giveProgram({ program, clientId, by, start, assignmentId, ofGroup })
      linkPosts(clientId, group, program._id)
    },
)

const endingPrograms = defineBulkWork<{ assignmentId: string; from: LocalDay }, string>(
  'groupProgramEnd',
  ({ assignmentId, from }) =>
    clientId => {
      const client = db.Clients.findOne(clientId)
      const entry = client?.programs?.find(
        ({ idClientProgram, removed }) => idClientProgram === assignmentId && !removed,
      )
      if (entry && !moveToOtherGroup(client!, entry)) removeClientProgram(clientId, entry, from)
    },
)

/**
 * Removes the rest of a group's program from the calendars of all members, including the clients of colleagues.
 * Otherwise, nobody could remove the program from their calendars later. Call it inside a transaction.
 */
function removeFromMembers(caller: Caller, { programId, assignmentId }: GroupProgram) {
  if (!assignmentId) return
  const holders = db.Clients.find(
    { 'subscriptionData.professionalId': teamOf(caller), 'programs.idClientProgram': assignmentId },
    { fields: { _id: 1 } },
  )
  const clientIds = holders.map(({ _id }) => _id)
  const zone = zoneOf(caller.userId)
  const from = { today: dayIn(zone), midnight: atLocal(dayIn(zone), 0, zone) }
  permitTaking(caller, programId, clientIds, from.midnight)
  endingPrograms.enqueue(assignmentId, { assignmentId, from }, clientIds)
}

onMembershipChange((caller, group) => permitPrograms(caller, comingPrograms(group)))
onGroupRemoval((caller, group) => programsOf(group).forEach(entry => removeFromMembers(caller, entry)))

export const methods = defineMethods({
  addProgramToGroup(caller, { groupId, startDate, programId, addToCalendar = false, viewProgram }) {
    const program = offeredProgram(caller, programId)
    if (addToCalendar) permitGiving(caller, program)
    const ids = typeof groupId === 'string' ? [groupId] : groupId.map(({ _id }) => _id)
    const groups = [...new Set(ids)].map(id => ownGroup(caller, id))
    for (const group of groups) permitPublishing(caller, group)
    const lacksIt = (group: CommunityGroup) => !findEntry(group, programId, startDate)
    const groupsWithout = groups.filter(lacksIt)
    if (!groupsWithout.length) refuse('groupsHaveIt')
    const by = professionalSide(caller)._id
    for (const group of groupsWithout) {
      const assignmentId = caller.newId()
      db.CommunityGroups.change(group._id, draft => {
        draft.program = [...programsOf(group), { programId, startDate, addToCalendar, assignmentId, by }]
        if (viewProgram) draft.viewPrograms = true
      })
      if (addToCalendar)
        giving.enqueue(assignmentId, { groupId: group._id, assignmentId }, plannedMembers(caller, group))
      postDueDays(group._id)
    }
  },
  removeProgramFromGroup(caller, { groupId, programId, startDate }) {
    const group = ownGroup(caller, groupId)
    permitPublishing(caller, group)
    const onlyProgram = Array.isArray(group.program) ? undefined : group.program
    const endedEntry = programId ? findEntry(group, programId, startDate) : onlyProgram
    if (!endedEntry) return refuse('notFound')
    const remaining = programsOf(group).filter(entry => entry !== endedEntry)
    removeFromMembers(caller, endedEntry)
    db.CommunityGroups.change(groupId, draft => {
      if (remaining.length) draft.program = remaining
      else delete draft.program
    })
    return remaining.length ? remaining : false
  },
})

const findEntry = (group: CommunityGroup, programId: string, startDate?: GroupProgram['startDate']) => {
  const start = startDate && firstDayInGroup(group, { startDate })
  return programsOf(group).find(
    entry => entry.programId === programId && (!start || firstDayInGroup(group, entry) === start),
  )
}
