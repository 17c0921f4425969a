/**
 * Moves, copies and resizes items that were dragged on the agenda. `changeOf` converts the drag to a `Change`, the
 * dialog `moveAgendaEvent` asks what to do with it, and `saveChange` calls the server.
 */
import { type AgendaKind, mayManage, seriesIdOf } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import type { LiveSession } from '@/both/contract/liveSessions'
import { callQuietly } from '@/core/connection'
import { addDays, atNoon, dayAfter, dayOf, plannedAt, plannedDay, type Day } from '@/core/helpers/days'
import { professional, role } from '@/core/whoAmI'
import type { Move } from '@/kit/calendar'
import type { AgendaFace } from '../overview/entries'
import { storedAtStart, isAllDay } from '../agendaItem'
import type { Concerned } from '../items/byHand'
import { confirmMissingVouchers } from '../sessions/bookable'
import { timeZone } from '../sessions/sessions'

export type Choice =
  'moveSingle' | 'duplicate' | 'updateRecurrent' | 'changeDurationSingle' | 'changeDurationRecurrent'

export interface Change {
  type: AgendaKind
  item: AgendaItem
  /** The new day. Only for all-day items. */
  day?: Day
  /** The new start. */
  date: Date
  /** The new duration in minutes. */
  duration: number
  /** The item was made longer or shorter, and not moved. */
  stretched: boolean
}

export const canManage = (type: AgendaKind, item: Pick<AgendaItem, 'owner'>) =>
  mayManage({ role: role.value, professional: professional.value }, type, item)

const MINUTE = 60_000
const minutesFrom = (start: Date, end: Date) => Math.round((end.getTime() - start.getTime()) / MINUTE)
const daysFrom = (one: Date, other: Date) =>
  Math.round((Date.parse(dayOf(other)) - Date.parse(dayOf(one))) / (24 * 60 * MINUTE))

const placeOf = (item: AgendaItem, from: Date, to: Date): Pick<Change, 'day' | 'date'> => {
  if (!isAllDay(item)) return { date: to }
  const day = dayAfter(plannedDay(item), daysFrom(from, to))
  return { day, date: atNoon(day) }
}

/** Converts a drag on the calendar to a change of the item. */
export const changeOf = (
  { entry, start, end, stretched }: Pick<Move<AgendaFace>, 'entry' | 'start' | 'end' | 'stretched'>,
  item: AgendaItem,
): Change => ({
  type: entry.item.eventoType,
  item,
  ...placeOf(item, entry.start, start),
  duration: stretched ? minutesFrom(start, end) : item.duration,
  stretched,
})

/** Returns the change that moves the item to another day, at the same time of day. */
export const toDay = (type: AgendaKind, item: AgendaItem, day: Day): Change => {
  const from = plannedAt(item)
  const to = addDays(from, daysFrom(from, atNoon(day)))
  return { type, item, ...placeOf(item, from, to), duration: item.duration, stretched: false }
}

/** Returns only what the user has dragged: the start or the duration. Changes by others to the rest are kept. */
const timesOf = ({ day, date, duration, stretched }: Change) => (stretched ? { duration } : { day, date })

const saveOne = (change: Change, duplicate: boolean) => {
  const [{ type, item }, times] = [change, timesOf(change)]
  const { _id } = item
  const how = { duplicate, start: storedAtStart(item) }
  if (type === 'calEventProf')
    return callQuietly('editCalEventProf', { calEventProfId: _id, calEventProf: times, ...how })
  if (type === 'reminder') return callQuietly('editReminder', { reminder: { _id, ...times }, ...how })
  if (type === 'privateEvent')
    return callQuietly('editPrivateEvent', { privateEvent: { _id, ...times }, ...how })
  return callQuietly('editMeetingDate', {
    _liveSessionId: _id,
    _dateTime: times.date,
    _duration: times.duration,
    ...how,
  })
}

const saveSeries = (change: Change) => {
  const [{ type, item }, times] = [change, timesOf(change)]
  const [{ _id }, series] = [item, seriesIdOf(type, item)!]
  const how = { timezone: timeZone(), start: storedAtStart(item) }
  if (type === 'calEventProf') {
    const sent = { calEventProfId: _id, calEventProfRepeat: series, calEventProfUpdated: times }
    return callQuietly('editRecurrentCalEventProf', { ...sent, ...how })
  }
  if (type === 'reminder') {
    const sent = { reminderId: _id, reminderRepeat: series, reminderUpdated: times }
    return callQuietly('editRecurrentReminder', { ...sent, ...how })
  }
  if (type === 'privateEvent') {
    const sent = { privateEventId: _id, privateEventRepeat: series, privateEventUpdated: times }
    return callQuietly('editRecurrentPrivateEvent', { ...sent, ...how })
  }
  return callQuietly('editRecurrentMeeting', {
    _liveSessionId: _id,
    _repeatSession: series,
    _dateTime: times.date,
    _duration: times.duration,
    ...how,
  })
}

/**
 * Asks for confirmation if the vouchers of the participants do not cover the copy, which has the same participants.
 * Returns whether to copy the item.
 */
export const mayCopy = ({ type, item, date }: Change) => {
  const { _id, useVoucher, participants, categorySession } = item as LiveSession
  if (type !== 'liveSession' || !useVoucher || !participants?.length || !categorySession) return true
  const session = { date, categorySession: { _id: categorySession._id } }
  return confirmMissingVouchers({ _id, forCopy: true, participants: [...participants], ...session })
}

const isOfSeries = (choice: Choice) => choice === 'updateRecurrent' || choice === 'changeDurationRecurrent'

export const saveChange = (change: Change, choice: Choice) =>
  isOfSeries(choice) ? saveSeries(change) : saveOne(change, choice === 'duplicate')

/** Returns the clients who must be told about the change. */
export const concernedBy = ({ type, item, date }: Change, choice: Choice): Concerned => {
  if (type !== 'liveSession' || date < new Date()) return {}
  const { _id, participants = [] } = item as LiveSession
  return choice === 'duplicate'
    ? { clientsIds: [...participants] }
    : { sessionIds: [_id], ofSeries: isOfSeries(choice) ? 'following' : undefined }
}
