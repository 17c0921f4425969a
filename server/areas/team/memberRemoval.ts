/** What happens to the work of collaborators who leave the team: most of it goes to the team's owner. */
import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import { tasksByDay } from '@/both/programWeeks'
import { now } from '../../time/clock'
import { presentMembers } from '../../rights/rights'
import { db } from '../../store/store'
import { updateCalendars } from '../agenda'
import { libraryTables } from '../library'

/** Removes a trainer from all groups, or from the groups that `ofTeam` selects. */
export function leaveGroups(memberId: string, ofTeam: { owner?: string } = {}) {
  for (const { _id, collaboratorId = [] } of db.CommunityGroups.find(ofTeam))
    if (collaboratorId.includes(memberId))
      db.CommunityGroups.change(_id, group => {
        group.collaboratorId = collaboratorId.filter(id => id !== memberId)
      })
}

/**
 * Gives the meetings and reminders of a removed member to the team's owner if others take part in them. Deletes the
 * member's other meetings, reminders and private events.
 */
function handOverCalendar(memberId: string, ownerId: string) {
  const others = (ids: readonly string[] = []) => ids.filter(id => id !== memberId)
  const handOver = (item: { owner: string; removed?: boolean }, people: readonly string[] = []) => {
    if (people.length) item.owner = ownerId
    else item.removed = true
  }
  const isOpen = { removed: { $ne: true } }
  const isTheirs = { ...isOpen, owner: memberId }
  for (const { _id } of db.CalEventsProf.find(isTheirs)) {
    db.CalEventsProf.change(_id, meeting => handOver(meeting, others(meeting.participants)))
  }
  for (const { _id } of db.Reminders.find(isTheirs)) {
    db.Reminders.change(_id, reminder => {
      const { professionals, participants = [], inverseSearch } = reminder
      // Tags and exceptions select clients of the reminder's owner. The removed member has no clients any more, and the
      // reminder must not appear to all clients of the team.
      const clients = inverseSearch ? [] : participants
      handOver(reminder, [...others(professionals), ...clients])
      Object.assign(reminder, { participants: clients, inverseSearch: false, clientsTag: [] })
      reminder.professionals = [...new Set([ownerId, ...others(professionals)])]
    })
  }
  for (const { _id } of db.PrivateEvents.find(isTheirs))
    db.PrivateEvents.change(_id, event => (event.removed = true))
  // Removes the member from the future meetings and reminders of colleagues.
  const isAhead = { ...isOpen, date: { $gt: now() } }
  for (const { _id } of db.CalEventsProf.find({ ...isAhead, participants: memberId }))
    db.CalEventsProf.change(_id, meeting => (meeting.participants = others(meeting.participants)))
  for (const { _id } of db.Reminders.find({ ...isAhead, professionals: memberId }))
    db.Reminders.change(_id, reminder => (reminder.professionals = others(reminder.professionals)))
}

/**
 * Replaces the address of a removed member's video meeting in the team's sessions, meetings and programs. Each of them
 * gets the address of its owner's video meeting. Otherwise, the participants would join the removed member's one.
 */
function replaceVideoMeeting(memberId: string, teamId: string) {
  const meetingOf = (id = '') => db.Professionals.findOne(id)?.zoomData?.personalMeetingURL
  const former = meetingOf(memberId)
  if (!former) return
  const ofTeam = { owner: { $in: presentMembers(teamId) } }
  for (const { _id, owner, removed, date } of db.LiveSessions.find({ ...ofTeam, joinURL: former })) {
    db.LiveSessions.change(_id, session => (session.joinURL = meetingOf(owner)))
    if (!removed && date > now()) updateCalendars(_id)
  }
  for (const { _id, owner } of db.CalEventsProf.find({ ...ofTeam, url: former }))
    db.CalEventsProf.change(_id, meeting => (meeting.url = meetingOf(owner)))
  const inPrograms = { ...ofTeam, 'program.weeks.weekDays.dayTasks.session.joinURL': former }
  for (const { _id, owner } of db.Programs.find(inPrograms))
    db.Programs.change(_id, ({ program }) => {
      for (const task of tasksByDay(program!.weeks).flat())
        if (task.type === 'liveSession' && task.session.joinURL === former)
          task.session.joinURL = meetingOf(owner)
    })
}

/**
 * Gives everything that a removed member has made for the team to the team's owner. Deletes the hours that clients
 * could book with this member.
 */
export function handOverWork(memberId: string, owner: Professional) {
  const toOwner = { owner: owner._id, ownerName: fullName(owner) }
  for (const table of libraryTables.values()) {
    for (const { _id } of table.find({ team: owner._id, owner: memberId }))
      table.change(_id, item => Object.assign(item, toOwner))
  }
  for (const { _id, removed, date } of db.LiveSessions.find({ owner: memberId })) {
    db.LiveSessions.change(_id, session => (session.owner = owner._id))
    if (!removed && date > now()) updateCalendars(_id)
  }
  for (const { _id } of db.Appointments.find({ owner: memberId, removed: { $ne: true } }))
    db.Appointments.change(_id, offer => Object.assign(offer, { removed: true, updatedAt: now() }))
  leaveGroups(memberId, { owner: owner._id })
  handOverCalendar(memberId, owner._id)
  replaceVideoMeeting(memberId, owner._id)
  for (const { _id } of db.Clients.find({ 'subscriptionData.collaboratorId': memberId })) {
    db.Clients.change(_id, ({ subscriptionData }) => {
      subscriptionData.collaboratorId = subscriptionData.collaboratorId!.filter(id => id !== memberId)
    })
  }
}

/**
 * Assigns all clients without a trainer to the owner if no other member is left. The client list of an owner without a
 * team has no table for unassigned clients.
 */
export function takeUnassignedClients(ownerId: string) {
  if (presentMembers(ownerId).length > 1) return
  const unassigned = {
    'subscriptionData.professionalId': ownerId,
    'subscriptionData.collaboratorId.0': { $exists: false },
  }
  for (const { _id } of db.Clients.find(unassigned))
    db.Clients.change(_id, ({ subscriptionData }) => (subscriptionData.collaboratorId = [ownerId]))
}
