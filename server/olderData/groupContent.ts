import type { Client, ProgramOfClient } from '@/both/contract/clients'
import type { CommunityGroup, GroupProgram } from '@/both/contract/community'
import { programsOf } from '@/both/groupRules'
import { randomId } from '@/both/ids'
import { memberSelector } from '../areas/groups'
import { changeEntry, reassignEvents } from '../areas/programs/assignments'
import { firstDayInGroup } from '../areas/programs/groupDays'
import { db } from '../store/store'
import { dayIn, zoneOf } from '../time/timeZones'

const startIn = ({ userId }: Client, { startDay, timeZone, startDate }: Partial<ProgramOfClient>) =>
  startDay ?? dayIn(timeZone ?? zoneOf(userId), startDate)

/**
 * Returns the entry in the client's `programs` that comes from this group, even if it was removed later. Returns
 * undefined if several entries fit, or if the client has got the program in another way.
 */
function findMemberEntry(client: Client, group: CommunityGroup, entry: GroupProgram) {
  const start = firstDayInGroup(group, entry)
  const given = (client.programs ?? []).filter(
    each => each.idProgram === entry.programId && startIn(client, each) === start,
  )
  const inForce = given.filter(({ removed }) => !removed)
  const [held, another] = inForce.length ? inForce : given.slice(0, 1)
  if (!held || another) return undefined
  const { idClientProgram } = held
  const isOther =
    db.CalEvents.findOne({ clientId: client._id, idClientProgram, programTask: { $ne: null } }) ??
    db.CommunityGroups.findOne({ owner: group.owner, 'program.assignmentId': idClientProgram })
  return isOther ? undefined : held
}

/**
 * Adds the missing `assignmentId` to programs of groups. Without this id, a program stayed on the calendars of members
 * after it had ended in the group, and after a member had left the group.
 */
export function addGroupAssignments() {
  for (const group of db.CommunityGroups.find({ 'program.addToCalendar': true }))
    for (const [place, entry] of programsOf(group).entries()) {
      if (!entry.addToCalendar || entry.assignmentId) continue
      const assignmentId = randomId()
      for (const client of db.Clients.find(memberSelector(group))) {
        const held = findMemberEntry(client, group, entry)
        if (!held) continue
        reassignEvents(client._id, held.idClientProgram, { assignmentId })
        changeEntry(client._id, held, { idClientProgram: assignmentId })
      }
      db.CommunityGroups.change(group._id, draft => {
        programsOf(draft)[place]!.assignmentId = assignmentId
      })
    }
}

/**
 * Moves the id of voice notes in groups from `comment` to `content`. Without `content`, the voice notes could not be
 * played, and their files would have been deleted.
 */
export function moveVoiceNotes() {
  for (const { _id, comment } of db.CalEventsCommunity.find({ type: 'audio', content: null })) {
    const note = db.VoiceNotes.findOne(comment ?? '')
    if (!note) continue
    const { duration } = note.meta as { duration?: string }
    db.CalEventsCommunity.change(_id, draft => {
      Object.assign(draft, { content: note._id, duration: draft.duration ?? duration })
      delete draft.comment
    })
  }
}
