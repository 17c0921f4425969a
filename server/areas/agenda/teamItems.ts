/** Methods for team meetings, reminders and private events. The methods for sessions are in `liveSessions.ts`. */
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { membersOf, professionalSide, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { copyItem, editItems, managedItem, ownerOf, removeItems, type Edit } from './items'
import { checkChosenClients } from './chosenClients'
import { daysFor } from './wholeDays'

const edit = (
  caller: Caller,
  { owner, ...content }: Edit['content'],
  { duplicate, ...to }: Omit<Edit, 'content'> & { duplicate?: boolean },
) => {
  const changes = { ...content, ...(owner && { owner: ownerOf(caller, owner) }) }
  if (duplicate) copyItem(caller, { ...to, content: changes })
  else editItems(caller, { ...to, content: changes })
}

export const methods = defineMethods({
  createCalEventProf: (caller, { participants, ...meeting }, owner, others) =>
    createSeries(meeting, others, content =>
      db.CalEventsProf.insert({
        ...content,
        ...newItemFields(caller, owner),
        ...daysFor(caller)(content),
        participants: inTeam(caller, participants),
      }),
    ),
  editCalEventProf(caller, { calEventProfId: _id, calEventProf, ...how }) {
    edit(caller, meetingContent(caller, calEventProf), { kind: 'calEventProf', _id, ...how })
  },
  editRecurrentCalEventProf(
    caller,
    { calEventProfId: _id, calEventProfRepeat: seriesId, calEventProfUpdated, ...how },
  ) {
    edit(caller, meetingContent(caller, calEventProfUpdated), { kind: 'calEventProf', _id, seriesId, ...how })
  },
  deleteCalEventProf: (caller, _id, seriesId) => removeItems(caller, 'calEventProf', _id, seriesId),

  createReminder(
    caller,
    { reminder: { owner, professionals, participants, ...reminder }, inverseSearch, clientsTag },
    others,
  ) {
    const clients = checkChosenClients(caller, {
      clients: participants,
      allBut: inverseSearch,
      tags: clientsTag,
    })
    return createSeries(reminder, others, content => {
      const own = newItemFields(caller, owner)
      return db.Reminders.insert({
        ...content,
        ...own,
        ...daysFor(caller, clients)(content),
        professionals: [...new Set([...inTeam(caller, professionals), own.owner])],
        participants: clients,
      })
    })
  },
  editReminder(caller, { reminder: { _id, ...reminder }, _clientsTag, fromPreview: _from, ...how }) {
    const content = reminderContent(caller, _id, reminder, _clientsTag, how.oldParticipants)
    edit(caller, content, { kind: 'reminder', _id, ...how })
  },
  editRecurrentReminder(
    caller,
    { reminderId: _id, reminderRepeat: seriesId, reminderUpdated, _clientsTag, ...how },
  ) {
    const content = reminderContent(caller, _id, reminderUpdated, _clientsTag, how.oldParticipants)
    edit(caller, content, { kind: 'reminder', _id, seriesId, ...how })
  },
  deleteReminders: (caller, _id, seriesId) => removeItems(caller, 'reminder', _id, seriesId),

  createPrivateEvent: (caller, { owner, ...event }, others) =>
    createSeries(event, others, content => {
      const own = newItemFields(caller, owner)
      return db.PrivateEvents.insert({ ...content, ...own, ...makerOf(caller, own.owner) })
    }),
  editPrivateEvent(caller, { privateEvent: { _id, ...content }, ...how }) {
    edit(caller, content, { kind: 'privateEvent', _id, ...how })
  },
  editRecurrentPrivateEvent(
    caller,
    { privateEventId: _id, privateEventRepeat: seriesId, privateEventUpdated, ...how },
  ) {
    edit(caller, privateEventUpdated, { kind: 'privateEvent', _id, seriesId, ...how })
  },
  deletePrivateEvent: (caller, _id, seriesId) => removeItems(caller, 'privateEvent', _id, seriesId),
})

/** Creates an item and, at the dates of `others`, the rest of its series. Returns the id of the first item. */
const createSeries = <Content extends object>(
  item: Content,
  others: readonly { day?: string; date: Date }[] = [],
  make: (content: Content) => string,
) => [item, ...others.map(when => ({ ...item, ...when }))].map(make)[0]!

const newItemFields = (caller: Caller, owner?: string) => ({
  _id: caller.newId(),
  owner: ownerOf(caller, owner),
  removed: false,
  createdAt: now(),
  updatedAt: now(),
})

/**
 * Returns the field `madeBy` of a new event. If the event is in a colleague's agenda, the field contains the caller,
 * who can then change the event later.
 */
const makerOf = (caller: Caller, owner: string) => {
  const { _id } = professionalSide(caller)
  return { madeBy: _id === owner ? undefined : _id }
}

const inTeam = (caller: Caller, ids: readonly string[] = []) => {
  const members = membersOf(teamOf(caller))
  return [...new Set(ids)].filter(id => members.includes(id))
}

const meetingContent = (caller: Caller, { participants, ...content }: Edit['content']) => ({
  ...content,
  ...(participants && { participants: inTeam(caller, participants) }),
})

type SentReminder = Edit['content'] & { inverseSearch?: boolean }

function reminderContent(
  caller: Caller,
  _id: string,
  { inverseSearch, participants: clients, professionals, ...content }: SentReminder,
  tags?: readonly string[],
  participantsAtStart?: readonly string[],
) {
  const { owner, participants: before } = managedItem(caller, 'reminder', _id)
  const team = professionals && [...new Set([...inTeam(caller, professionals), content.owner ?? owner])]
  const isChosen = clients || inverseSearch || tags?.length
  return {
    ...content,
    ...(team && { professionals: team }),
    // From now on, the reminder stores the ids of its clients, not the tag or the exceptions by which they were chosen.
    ...(isChosen && {
      participants: checkChosenClients(
        caller,
        { clients, allBut: inverseSearch, tags },
        before,
        participantsAtStart,
      ),
      inverseSearch: false,
      clientsTag: [],
    }),
  }
}
