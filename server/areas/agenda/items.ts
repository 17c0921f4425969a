import { AGENDA_KINDS, mayManage, seriesIdOf, type AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import type { Begun } from '@/both/contract/agendaFields'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { PrivateEvent } from '@/both/contract/teamItems'
import { present } from '@/both/fields'
import { lastChangeOf } from '@/both/seen'
import type { Table } from '@/both/tables'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { applyChanges } from '../../connection/edits'
import { refuse } from '../../connection/refuse'
import { membersOf, permitted, professionalSide, teamMember, teamOf } from '../../connection/rights'
import { daysAfter, daysBetween, withoutOldDay, type Planned } from '../../time/plannedDays'
import { db } from '../../store/store'
import { apartOnClock, dayIn, laterOnClock, zoneOr } from '../../time/timeZones'
import { permitUndoing } from './permitUndoing'
import { giveAllBack } from './placePayments'
import { changeSession, setParticipants, updateCalendars } from './participants'
import { daysFor } from './wholeDays'

const tableOf = (kind: AgendaKind) =>
  db[AGENDA_KINDS[kind].collection] as unknown as Table<AgendaItem & { participants?: string[] }>

const inTeam = (caller: Caller) => ({ owner: { $in: membersOf(teamOf(caller)) }, removed: { $ne: true } })

/** What the caller may move, change and delete. */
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

/** On whose agenda something is put: collaborators have only their own. */
export function ownerOf(caller: Caller, owner?: string) {
  const own = professionalSide(caller)._id
  if (!owner || owner === own) return own
  return caller.role === 'professional'
    ? teamMember(teamOf(caller), owner)._id
    : refuse('notAllowed', 'Solo puedes cambiar lo que está en tu propia agenda.')
}

/** The item, with what tells whoever changes or deletes its series whether others have changed any of it since. */
export const withSeries =
  (caller: Caller, kind: AgendaKind) =>
  <Item extends object>(item: Item): Item => {
    const seriesId = seriesIdOf(kind, item)
    if (!seriesId) return item
    const series = tableOf(kind).find({ ...inTeam(caller), [AGENDA_KINDS[kind].series]: seriesId })
    return { ...item, seriesUpdatedAt: lastChangeOf(series) }
  }

/** The item alone, or with it all that is still to come of its series, and that the caller may manage. */
export function datesOf(caller: Caller, kind: AgendaKind, _id: string, seriesId?: string) {
  const item = managedItem(caller, kind, _id)
  if (!seriesId || seriesIdOf(kind, item) !== seriesId) return [item]
  const series = tableOf(kind).find({ ...inTeam(caller), [AGENDA_KINDS[kind].series]: seriesId })
  // What has been held stays as it was, with whoever came.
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
  const dates = datesOf(caller, kind, _id, seriesId)
  const moment = now()
  const remove = (draft: AgendaItem) => {
    draft.removed = true
    const { participantsLog: log } = draft as LiveSession
    // Whoever came has used the session of the voucher.
    if (log && draft.date > moment) (draft as LiveSession).participantsLog = log.map(giveAllBack)
  }
  for (const item of dates) change(kind, item._id, remove, moment)
}

/** Lists of people: of them an edit says who joins and who leaves. */
const PEOPLE = ['participants', 'professionals'] as const
type Dated = AgendaItem & { day?: string }
type Content = Partial<Dated> & { [list in (typeof PEOPLE)[number]]?: readonly string[] }
type People = { [list in (typeof PEOPLE)[number]]?: readonly string[] }

/** Others may have joined meanwhile, or on another date of the series: they stay. */
export const peopleAfter = (
  present: readonly string[] = [],
  old: readonly string[],
  wanted: readonly string[],
) => {
  const staying = present.filter(id => wanted.includes(id) || !old.includes(id))
  return [...new Set([...staying, ...wanted.filter(id => !old.includes(id))])]
}

const withPeople = (kind: AgendaKind, draft: People, before: People, sent: Content) => {
  for (const list of PEOPLE) {
    const [old, wanted] = [before[list] ?? [], sent[list]]
    if (!wanted) continue
    const people = peopleAfter(draft[list], old, wanted)
    if (kind === 'liveSession') setParticipants(draft as LiveSession, people)
    else draft[list] = people
  }
}

/** What its owner has changed is the owner's alone; whoever hands it on can still take it back. */
const noteMaker = (caller: Caller, event: PrivateEvent) => {
  const { _id } = professionalSide(caller)
  if (event.owner === _id) delete event.madeBy
  else event.madeBy = _id
}

export interface Edit {
  kind: AgendaKind
  _id: string
  content: Content
  /** With it, the following dates of the series change as well. */
  seriesId?: string
  timezone?: string
  /** What the editor began with; whom, when that was before now. */
  start?: Begun
  oldParticipants?: readonly string[]
  oldProfessionals?: readonly string[]
}

/** The days of a series, of which one was put on another; none where that follows from the moment alone. */
const movedDays = (edited: Dated, { day, date }: Partial<Planned>) => {
  const by = day && edited.day ? daysBetween(edited.day, day) : undefined
  return (item: Dated) => {
    if (!date) return item.day
    return item.day && by !== undefined ? daysAfter(item.day, by) : undefined
  }
}

/** Of a series on several weekdays, those of the one that was edited go with it to another weekday. */
const movesWith = (edited: Dated, { day, date }: Partial<Planned>, zone: string) => {
  const dayOf = (item: Dated) => item.day ?? dayIn(zone, item.date)
  const to = day ?? (date && dayIn(zone, date))
  const isSameWeekday = (other: string) => daysBetween(dayOf(edited), other) % 7 === 0
  return (item: Dated) => !to || isSameWeekday(to) || isSameWeekday(dayOf(item))
}

/** Where the editor has seen it: a colleague may have moved this one date since. */
const asOpened = (edited: Dated, start?: Begun): Dated => {
  const { date, day } = start?.opened ?? start ?? edited
  return date && date.getTime() !== edited.date.getTime()
    ? { ...edited, date, day: day ?? undefined }
    : edited
}

const DAY = 24 * 3_600_000

/**
 * What one date of a series takes of a change. Where somebody has changed that date meanwhile, it keeps what it does
 * not have in common with the one that the editor began with.
 */
const changesFor = (_id: string, sent: Content, start?: Begun) => (item: Dated) => {
  const changes = present(sent)
  const begun = start as Content | undefined
  if (item._id === _id) return applyChanges<Content, Content>(item, begun, changes)
  return isNewer(item, start)
    ? applyChanges<Content, Content>(item, begun, changes, ({ theirs }) => theirs)
    : changes
}
const isNewer = ({ updatedAt }: Dated, start?: Begun) =>
  !!start?.seriesUpdatedAt && !!updatedAt && updatedAt > start.seriesUpdatedAt

/** The place of each other date of a series, once the edited one was moved from where its editor has seen it. */
function movedAlong(begun: Dated, wanted: Partial<Planned>, zone: string, start?: Begun) {
  const by = wanted.date ? apartOnClock(begun.date, wanted.date, zone) : 0
  const dayOf = movedDays(begun, wanted)
  const goesAlong = movesWith(begun, wanted, zone)
  const isAtOtherHour = (item: Dated) => apartOnClock(begun.date, item.date, zone) % DAY !== 0
  return (item: Dated): Partial<Planned> =>
    goesAlong(item) && !(isNewer(item, start) && isAtOtherHour(item))
      ? { date: laterOnClock(item.date, by, zone), day: dayOf(item) }
      : item
}

/**
 * Changes what is sent and keeps the rest. The following dates of a series move by as much as the one that was edited;
 * those before it stay, since they could land in the past.
 */
export function editItems(caller: Caller, { kind, _id, content, seriesId, timezone, start, ...old }: Edit) {
  const { participants, professionals, ...sent } = content
  const toCome = datesOf(caller, kind, _id, seriesId)
  const edited: Dated = toCome.find(item => item._id === _id)!
  const begun = asOpened(edited, start)
  const dates = toCome.filter(item => item === edited || item.date >= begun.date)
  const zone = zoneOr(timezone, caller.userId)
  const before = {
    participants: old.oldParticipants ?? (edited as People).participants,
    professionals: old.oldProfessionals ?? (edited as People).professionals,
  }
  const wanted = withoutOldDay(begun, sent)
  const changesOf = changesFor(_id, wanted, start)
  const { day, date } = changesOf(edited)
  const ownPlace = { date: date ?? edited.date, day: day ?? (date ? undefined : edited.day) }
  const placeOf = movedAlong(begun, wanted, zone, start)
  const onItsDay = daysFor(caller, participants ?? before.participants)
  for (const item of dates as Dated[]) {
    const { day: _day, date: _date, ...fields } = changesOf(item)
    change(kind, item._id, draft => {
      Object.assign(draft, fields)
      if (kind === 'privateEvent') noteMaker(caller, draft)
      const { day, ...moment } = item === edited ? ownPlace : placeOf(item)
      draft.date = moment.date!
      withPeople(kind, draft as People, before, { participants, professionals })
      Object.assign(draft, onItsDay({ ...draft, day }))
    })
  }
  if (kind === 'liveSession') for (const session of dates as LiveSession[]) permitUndoing(caller, session)
}

/** Puts a copy beside the item, for the same people, with no bookings of its own yet. Gives its id. */
export function copyItem(caller: Caller, { kind, _id, content }: Edit) {
  if (kind === 'liveSession') permitted(caller, 'accessSessions')
  const { [AGENDA_KINDS[kind].series]: _series, ...item } = managedItem(caller, kind, _id) as AgendaItem & {
    [field: string]: unknown
  }
  const times = { createdAt: now(), updatedAt: now() }
  const { date } = content
  const place = date && { date, day: withoutOldDay(item, content).day }
  const copy = { ...item, ...present(content), ...place, ...times, _id: caller.newId() }
  if (kind !== 'liveSession')
    return tableOf(kind).insert({
      ...copy,
      ...daysFor(caller, (item as People).participants)(copy),
    } as never)
  return copySession(copy as never)
}

/** The copy of an hour that somebody has booked alone is for nobody else either. */
function copySession(session: LiveSession) {
  const { participants = [], participantsLog: _log, clientsQueue: _queue, ...copy } = session
  setParticipants(copy, participants)
  const _id = db.LiveSessions.insert(copy)
  updateCalendars(_id)
  return _id
}
