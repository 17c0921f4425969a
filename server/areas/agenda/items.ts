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
import { changeSession, setParticipants, updateCalendars } from './participants'
import { daysFor } from './wholeDays'

const tableOf = (kind: AgendaKind) =>
  db[AGENDA_KINDS[kind].collection] as unknown as Table<AgendaItem & { participants?: string[] }>

const inTeam = (caller: Caller) => ({ owner: { $in: membersOf(teamOf(caller)) }, removed: { $ne: true } })

/** Returns the item, or throws if the caller may not change it. */
export function managedItem(caller: Caller, kind: AgendaKind, _id: string) {
  const item = tableOf(kind).findOne({ _id, ...inTeam(caller) })
  return item ? manageable(caller, kind, item) : refuse('notFound', 'Esto ya no está en la agenda.')
}

export const manageable = <Item extends Pick<AgendaItem, 'owner'>>(
  caller: Caller,
  kind: AgendaKind,
  item: Item,
) =>
  mayManage(caller, kind, item)
    ? item
    : refuse('notAllowed', 'Solo puedes cambiar lo que está en tu propia agenda.')

/**
 * Returns the id of the team member in whose agenda a new item is put. Default: the caller. Throws if a collaborator
 * has chosen the agenda of a colleague.
 */
export function ownerOf(caller: Caller, owner?: string) {
  const own = professionalSide(caller)._id
  if (!owner || owner === own) return own
  return caller.role === 'professional'
    ? teamMember(teamOf(caller), owner)._id
    : refuse('notAllowed', 'Solo puedes cambiar lo que está en tu propia agenda.')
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
type Dated = AgendaItem & { day?: string }
type Content = Partial<Dated> & { [list in (typeof PEOPLE)[number]]?: readonly string[] }
type People = { [list in (typeof PEOPLE)[number]]?: readonly string[] }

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

const changePeople = (kind: AgendaKind, draft: People, before: People, sent: Content) => {
  for (const list of PEOPLE) {
    const [old, wanted] = [before[list] ?? [], sent[list]]
    if (!wanted) continue
    const people = applyPeopleEdit(draft[list], old, wanted)
    if (kind === 'liveSession') setParticipants(draft as LiveSession, people)
    else draft[list] = people
  }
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

/** Returns a function that computes the new `day` of an item in a series after the item `edited` was moved. */
const newDayAfter = (edited: Dated, { day, date }: Partial<Planned>) => {
  const by = day && edited.day ? daysBetween(edited.day, day) : undefined
  return (item: Dated) => {
    if (!date) return item.day
    return item.day && by !== undefined ? daysAfter(item.day, by) : undefined
  }
}

/**
 * Returns a function that tells whether an item of the series moves together with `edited`. If `edited` moves to
 * another weekday, the items on other weekdays stay: moving the Thursdays of a series does not move its Mondays.
 */
const movesAlongWith = (edited: Dated, { day, date }: Partial<Planned>, zone: string) => {
  const dayOf = (item: Dated) => item.day ?? dayIn(zone, item.date)
  const to = day ?? (date && dayIn(zone, date))
  const isSameWeekday = (other: string) => daysBetween(dayOf(edited), other) % 7 === 0
  return (item: Dated) => !to || isSameWeekday(to) || isSameWeekday(dayOf(item))
}

/** Returns `edited` with the date that the user has seen. A colleague may have moved the item since then. */
const withOpenedDate = (edited: Dated, start?: ItemAtStart): Dated => {
  const { date, day } = start?.opened ?? start ?? edited
  return date && date.getTime() !== edited.date.getTime()
    ? { ...edited, date, day: day ?? undefined }
    : edited
}

const DAY = 24 * 3_600_000

/**
 * Returns a function that returns the changed fields for an item of the series. If a colleague has changed one of these
 * fields since the user opened the item `_id`, the function throws for that item. In the other items, the colleague's
 * value stays.
 */
const changesFor = (_id: string, sent: Content, start?: ItemAtStart) => (item: Dated) => {
  const changes = removeUndefined(sent)
  const startValues = start as Content | undefined
  if (item._id === _id) return applyChanges<Content, Content>(item, startValues, changes)
  return isNewer(item, start)
    ? applyChanges<Content, Content>(item, startValues, changes, ({ theirs }) => theirs)
    : changes
}
const isNewer = ({ updatedAt }: Dated, start?: ItemAtStart) =>
  !!start?.seriesUpdatedAt && !!updatedAt && updatedAt > start.seriesUpdatedAt

/**
 * Returns a function that computes the new dates of the other items in a series after the item `opened` was moved.
 * Items that a colleague has just moved to another time of day stay there.
 */
function newDateAfter(opened: Dated, wanted: Partial<Planned>, zone: string, start?: ItemAtStart) {
  const by = wanted.date ? localDifference(opened.date, wanted.date, zone) : 0
  const dayOf = newDayAfter(opened, wanted)
  const movesAlong = movesAlongWith(opened, wanted, zone)
  const isAtOtherHour = (item: Dated) => localDifference(opened.date, item.date, zone) % DAY !== 0
  return (item: Dated): Partial<Planned> =>
    movesAlong(item) && !(isNewer(item, start) && isAtOtherHour(item))
      ? { date: laterOnClock(item.date, by, zone), day: dayOf(item) }
      : item
}

/**
 * Edits an item and, with `seriesId`, the following items of its series. Fields that `content` does not contain stay.
 * If the item is moved, the following items are moved by as many days and hours. Earlier items do not change.
 */
export function editItems(caller: Caller, { kind, _id, content, seriesId, timezone, start, ...old }: Edit) {
  const { participants, professionals, ...sent } = content
  const items = itemsToChange(caller, kind, _id, seriesId)
  const edited: Dated = items.find(item => item._id === _id)!
  const opened = withOpenedDate(edited, start)
  const dates = items.filter(item => item === edited || item.date >= opened.date)
  const zone = zoneOr(timezone, caller.userId)
  const before = {
    participants: old.oldParticipants ?? (edited as People).participants,
    professionals: old.oldProfessionals ?? (edited as People).professionals,
  }
  const wanted = withoutOldDay(opened, sent)
  const changesOf = changesFor(_id, wanted, start)
  const { day, date } = changesOf(edited)
  const editedDate = { date: date ?? edited.date, day: day ?? (date ? undefined : edited.day) }
  const newDateOf = newDateAfter(opened, wanted, zone, start)
  const dayAndDateOf = daysFor(caller, participants ?? before.participants)
  for (const item of dates as Dated[]) {
    const { day: _day, date: _date, ...fields } = changesOf(item)
    change(kind, item._id, draft => {
      Object.assign(draft, fields)
      if (kind === 'privateEvent') setMadeBy(caller, draft)
      const { day, ...moment } = item === edited ? editedDate : newDateOf(item)
      draft.date = moment.date!
      changePeople(kind, draft as People, before, { participants, professionals })
      Object.assign(draft, dayAndDateOf({ ...draft, day }))
    })
  }
  if (kind === 'liveSession') for (const session of dates as LiveSession[]) permitPastChange(caller, session)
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
    participants = [],
    participantsLog: _log,
    clientsQueue: _queue,
    isMovedToPast: _,
    ...copy
  } = session
  setParticipants(copy, participants)
  const _id = db.LiveSessions.insert(copy)
  updateCalendars(_id)
  return _id
}
