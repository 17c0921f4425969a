/**
 * Changes, copies and deletes items of the agenda: sessions, meetings, reminders and private events. An item of a
 * series can be changed alone or together with the following items. Several users may edit a series at the same time,
 * so only the fields that a user has really changed are stored.
 */
import { AGENDA_KINDS, mayManage, seriesIdOf, type AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import type { ItemAtStart } from '@/both/contract/agendaFields'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { PrivateEvent } from '@/both/contract/teamItems'
import { removeUndefined } from '@/both/fields'
import { lastChangeOf } from '@/both/seen'
import type { Table } from '@/both/tables'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { applyChanges } from '../../connection/edits'
import { refuse } from '../../rights/refuse'
import { membersOf, permitted, professionalSide, teamMember, teamOf } from '../../rights/rights'
import { daysAfter, daysBetween, withoutOldDay, type Planned } from '../../time/plannedDays'
import { db } from '../../store/store'
import { localDifference, dayIn, laterOnClock, zoneOr } from '../../time/timeZones'
import { permitPastChange } from './permitPastChange'
import { returnAnyPayment } from './placePayments'
import { changeSession, participantsOfCopy, setParticipants, updateCalendars } from './participants'
import { daysFor } from './wholeDays'

const DAY = 24 * 3_600_000

const tableOf = (kind: AgendaKind) =>
  db[AGENDA_KINDS[kind].collection] as unknown as Table<AgendaItem & { participants?: string[] }>

const inTeam = (caller: Caller) => ({ owner: { $in: membersOf(teamOf(caller)) }, removed: { $ne: true } })

/** Returns the item, or throws if the caller may not change it. */
export function managedItem(caller: Caller, kind: AgendaKind, _id: string) {
  const item = tableOf(kind).findOne({ _id, ...inTeam(caller) })
  return item ? manageable(caller, kind, item) : refuse('notFound')
}

export const manageable = <Item extends Pick<AgendaItem, 'owner'>>(
  caller: Caller,
  kind: AgendaKind,
  item: Item,
) => (mayManage(caller, kind, item) ? item : refuse('notAllowed'))

/**
 * Returns the id of the team member in whose agenda a new item is put. Default: the caller. Throws if a collaborator
 * has chosen the agenda of a colleague.
 */
export function ownerOf(caller: Caller, owner?: string) {
  const own = professionalSide(caller)._id
  if (!owner || owner === own) return own
  return caller.role === 'professional' ? teamMember(teamOf(caller), owner)._id : refuse('notAllowed')
}

/**
 * Adds `seriesUpdatedAt` to an item: the time of the last change to any item of its series. The page sends this time
 * back when the user changes or deletes the series, so that the server can detect changes by other users.
 */
export const withSeries =
  (caller: Caller, kind: AgendaKind) =>
  <Item extends object>(item: Item): Item => {
    const seriesId = seriesIdOf(kind, item)
    if (!seriesId) return item
    const series = tableOf(kind).find({ ...inTeam(caller), [AGENDA_KINDS[kind].series]: seriesId })
    return { ...item, seriesUpdatedAt: lastChangeOf(series) }
  }

/** Returns the item. With `seriesId`, also the future items of its series that the caller may manage. */
export function itemsToChange(caller: Caller, kind: AgendaKind, _id: string, seriesId?: string) {
  const item = managedItem(caller, kind, _id)
  if (!seriesId || seriesIdOf(kind, item) !== seriesId) return [item]
  const series = tableOf(kind).find({ ...inTeam(caller), [AGENDA_KINDS[kind].series]: seriesId })
  // Leaves out past items, because their lists of participants show who came.
  const isOpen = (each: AgendaItem) => each._id === _id || each.date > now()
  return series.filter(each => isOpen(each) && mayManage(caller, kind, each))
}

const change = (kind: AgendaKind, _id: string, edit: (draft: AgendaItem) => void, updatedAt = now()) => {
  const write = (draft: AgendaItem) => {
    edit(draft)
    draft.updatedAt = updatedAt
  }
  if (kind === 'liveSession') changeSession(_id, write)
  else tableOf(kind).change(_id, write)
}

export function removeItems(caller: Caller, kind: AgendaKind, _id: string, seriesId?: string) {
  const dates = itemsToChange(caller, kind, _id, seriesId)
  const moment = now()
  const remove = (draft: AgendaItem) => {
    draft.removed = true
    const { participantsLog: log, isMovedToPast } = draft as LiveSession
    // The vouchers that have paid for a future session get the used session back. Past sessions stay paid, unless they
    // were moved into the past: the clients got a mail that the session was canceled.
    if (log && (draft.date > moment || isMovedToPast))
      (draft as LiveSession).participantsLog = log.map(returnAnyPayment)
  }
  for (const item of dates) change(kind, item._id, remove, moment)
}

/** The fields that list people. An edit adds people to these lists or removes them, but never replaces a list. */
const PEOPLE = ['participants', 'professionals'] as const
type People = { [list in (typeof PEOPLE)[number]]?: readonly string[] }
type Dated = AgendaItem & { day?: string }
type Content = Partial<Dated> & People

export interface Edit {
  kind: AgendaKind
  _id: string
  content: Content
  /** If given, the following items of this series change, too. */
  seriesId?: string
  timezone?: string
  /** The item as it was when the user began to edit. */
  start?: ItemAtStart
  /** The participants as they were when the user began to edit. Default: the stored participants. */
  oldParticipants?: readonly string[]
  oldProfessionals?: readonly string[]
}

/** The difference between two local times. `time` is the difference between the times of day, in milliseconds. */
interface Distance {
  days: number
  time: number
}

/** How the user has moved the edited item. The following items of its series are moved in the same way. */
interface Move extends Distance {
  /** The old date of the edited item. */
  from: Planned
  zone: string
}

/**
 * Edits an item and, with `seriesId`, the following items of its series. Fields that `content` does not contain stay.
 * If the item is moved, the following items are moved by as many days and hours. Earlier items do not change.
 */
export function editItems(caller: Caller, { kind, _id, content, seriesId, timezone, start, ...old }: Edit) {
  const items: readonly Dated[] = itemsToChange(caller, kind, _id, seriesId)
  const edited = items.find(item => item._id === _id)!
  const opened = findSeenDate(edited, start?.opened ?? start)
  const itemsToEdit = items.filter(item => item === edited || item.date >= opened.date)

  const { participants, professionals, ...sent } = removeUndefined(withoutOldDay(opened, content))
  const peopleAtStart: People = {
    participants: old.oldParticipants ?? (edited as People).participants,
    professionals: old.oldProfessionals ?? (edited as People).professionals,
  }
  const { date, day } = sent
  const seen = findSeenDate(edited, start)
  const following = itemsToEdit.filter(item => item !== edited)
  const move = date && findMove(following, zoneOr(timezone, caller.userId), opened, seen, { date, day })
  const editedChanges = changesOfEdited(edited, sent, start)
  const dayAndDateOf = daysFor(caller, participants ?? peopleAtStart.participants)

  for (const item of itemsToEdit) {
    const changes = item === edited ? editedChanges : changesOfFollowing(item, sent, move, start)
    change(kind, item._id, draft => {
      Object.assign(draft, changes)
      Object.assign(draft, dayAndDateOf(draft))
      changePeople(kind, draft as People, peopleAtStart, { participants, professionals })
      if (kind === 'privateEvent') setMadeBy(caller, draft)
    })
  }
  if (kind === 'liveSession')
    for (const session of itemsToEdit as readonly LiveSession[]) permitPastChange(caller, session)
}

/** Returns the date of the edited item that the user has seen. A colleague may have moved the item since then. */
function findSeenDate(edited: Dated, { date, day }: Pick<ItemAtStart, 'date' | 'day'> = edited): Planned {
  const isMoved = date && date.getTime() !== edited.date.getTime()
  return isMoved ? { date, day: day ?? undefined } : edited
}

/**
 * Returns how the user has moved the edited item. A colleague may have moved it from `opened` to `seen` while the user
 * edited it. If the user has then changed only the day, the following items keep their time of day, and vice versa.
 */
function findMove(
  following: readonly Planned[],
  zone: string,
  opened: Planned,
  seen: Planned,
  to: Planned,
): Move {
  const isOnNewWeekday = distanceBetween(opened, seen, zone).days % 7
  const hasItemAt = (start: Planned) =>
    following.some(item => {
      const { days, time } = distanceBetween(start, item, zone)
      return !time && !(isOnNewWeekday && days % 7)
    })
  // If the other items are at the new time, the colleague has moved the whole series.
  const from = hasItemAt(seen) && !hasItemAt(opened) ? seen : opened
  const [all, own] = [distanceBetween(from, to, zone), distanceBetween(seen, to, zone)]
  return { from, zone, days: own.days && all.days, time: own.time && all.time }
}

function distanceBetween(from: Planned, to: Planned, zone: string): Distance {
  const dayOf = ({ day, date }: Planned) => day ?? dayIn(zone, date)
  const days = daysBetween(dayOf(from), dayOf(to))
  return { days, time: localDifference(from.date, to.date, zone) - days * DAY }
}

/** Throws if a colleague has changed one of the sent fields since the user opened the item. */
function changesOfEdited(stored: Dated, sent: Content, start?: ItemAtStart): Content {
  const changes = applyChanges<Content, Content>(stored, start as Content, sent)
  // The old day does not belong to the new date.
  return changes.date ? { day: undefined, ...changes } : changes
}

/** Fields that a colleague has changed since the user opened the edited item keep the colleague's value. */
function changesOfFollowing(item: Dated, sent: Content, move?: Move, start?: ItemAtStart): Content {
  const isNewer = !!start?.seriesUpdatedAt && !!item.updatedAt && item.updatedAt > start.seriesUpdatedAt
  const changes = isNewer
    ? applyChanges<Content, Content>(item, start as Content, sent, ({ theirs }) => theirs)
    : sent
  const { date, day } = move ? moveAlong(item, move, isNewer) : item
  return { ...changes, date, day }
}

/**
 * Returns the new date of an item that follows the edited one. `isNewer`: a colleague has changed the item since the
 * user opened the edited one.
 */
function moveAlong(item: Planned, { from, zone, days, time }: Move, isNewer: boolean): Planned {
  const distance = distanceBetween(from, item, zone)
  // Moving the Thursdays of a series to Tuesdays does not move its Mondays.
  if (days % 7 && distance.days % 7) return item
  // The colleague has moved this item to another time of day.
  if (isNewer && distance.time) return item
  return {
    date: laterOnClock(item.date, days * DAY + time, zone),
    day: item.day && daysAfter(item.day, days),
  }
}

const changePeople = (kind: AgendaKind, draft: People, atStart: People, sent: People) => {
  for (const list of PEOPLE) {
    const wanted = sent[list]
    if (!wanted) continue
    const people = applyPeopleEdit(draft[list], atStart[list] ?? [], wanted)
    if (kind === 'liveSession') setParticipants(draft as LiveSession, people)
    else draft[list] = people
  }
}

/**
 * Applies the difference between the lists `old` and `wanted` to the stored list `present`. People who are only in
 * `present` stay, because another user may have added them.
 */
export const applyPeopleEdit = (
  present: readonly string[] = [],
  old: readonly string[],
  wanted: readonly string[],
) => {
  const staying = present.filter(id => wanted.includes(id) || !old.includes(id))
  return [...new Set([...staying, ...wanted.filter(id => !old.includes(id))])]
}

/**
 * If the caller changes a private event in a colleague's agenda, stores the caller in `madeBy`. The caller may then
 * change and delete the event until the colleague changes it.
 */
const setMadeBy = (caller: Caller, event: PrivateEvent) => {
  const { _id } = professionalSide(caller)
  if (event.owner === _id) delete event.madeBy
  else event.madeBy = _id
}

/** Copies an item with its participants, and returns the id of the copy. Participants of a session get new bookings. */
export function copyItem(caller: Caller, { kind, _id, content }: Edit) {
  if (kind === 'liveSession') permitted(caller, 'accessSessions')
  const { [AGENDA_KINDS[kind].series]: _series, ...item } = managedItem(caller, kind, _id) as AgendaItem & {
    [field: string]: unknown
  }
  const times = { createdAt: now(), updatedAt: now() }
  const { date } = content
  const newDate = date && { date, day: withoutOldDay(item, content).day }
  const copy = { ...item, ...removeUndefined(content), ...newDate, ...times, _id: caller.newId() }
  if (kind !== 'liveSession')
    return tableOf(kind).insert({
      ...copy,
      ...daysFor(caller, (item as People).participants)(copy),
    } as never)
  return copySession(copy as never)
}

/**
 * Copies a session with its participants. If a client has booked the session from an offer (`fromAppointment`), other
 * clients cannot book the copy.
 */
function copySession(session: LiveSession) {
  const {
    participants: _who,
    participantsLog: _log,
    clientsQueue: _queue,
    isMovedToPast: _,
    ...copy
  } = session
  setParticipants(copy, participantsOfCopy(session))
  const _id = db.LiveSessions.insert(copy)
  updateCalendars(_id)
  return _id
}
