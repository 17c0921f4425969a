import type { Client, ProgramOfClient } from '@/both/contract/clients'
import type { CommunityGroup, GroupProgram } from '@/both/contract/community'
import { programsOf } from '@/both/groupRules'
import { randomId } from '@/both/ids'
import { members } from '../areas/groups'
import { changeEntry, passEvents } from '../areas/programs/assignments'
import { startOf } from '../areas/programs/groupDays'
import { db } from '../store/store'
import { dayIn, zoneOf } from '../time/timeZones'

const startIn = ({ userId }: Client, { startDay, timeZone, startDate }: Partial<ProgramOfClient>) =>
  startDay ?? dayIn(timeZone ?? zoneOf(userId), startDate)

/**
 * The assignment by which a member has a group's program, or had it before it was taken off that calendar, where only
 * one can be meant. Those whose events tell their tasks were given to the client alone.
 */
function heldFrom(client: Client, group: CommunityGroup, entry: GroupProgram) {
  const start = startOf(group, entry)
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

/** Programs of groups stayed on the calendars when they ended there, and with whoever left the group. */
export function nameGroupAssignments() {
  for (const group of db.CommunityGroups.find({ 'program.addToCalendar': true }))
    for (const [place, entry] of programsOf(group).entries()) {
      if (!entry.addToCalendar || entry.assignmentId) continue
      const assignmentId = randomId()
      for (const client of db.Clients.find(members(group))) {
        const held = heldFrom(client, group, entry)
        if (!held) continue
        passEvents(client._id, held.idClientProgram, { assignmentId })
        changeEntry(client._id, held, { idClientProgram: assignmentId })
      }
      db.CommunityGroups.change(group._id, draft => {
        programsOf(draft)[place]!.assignmentId = assignmentId
      })
    }
}

/** Voice notes in groups had no sound, and their recordings would have been deleted. */
export function nameVoiceNotes() {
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
