/**
 * Moves, copies and resizes items that were dragged on the agenda. `changeOf` converts the drag to an `ItemChange`. The
 * dialog `moveAgendaEvent` asks whether to move or copy the item, and `saveChange` calls the server.
 */
import { type AgendaKind, mayManage, seriesIdOf } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import type { LiveSession } from '@/both/contract/liveSessions'
import { daysBetween } from '@/both/days'
import { callQuietly } from '@/core/connection'
import { addDays, atNoon, dayAfter, dayOf, plannedAt, plannedDay, type Day } from '@/core/helpers/days'
import { permissions, professional, role } from '@/core/whoAmI'
import type { Move } from '@/kit/calendar'
import type { AgendaEntryData } from '../overview/entries'
import { itemBeforeEdit, isAllDay } from '../agendaItem'
import { sendEdit } from '../sendEdit'
import { expectingClients, type AffectedClients } from '../items/clientsWithoutMail'
import { confirmMissingVouchers } from '../sessions/bookable'
import { timeZone } from '../sessions/sessions'

export type MoveChoice =
  'moveSingle' | 'duplicate' | 'updateRecurrent' | 'changeDurationSingle' | 'changeDurationRecurrent'

export interface ItemChange {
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
/** Whether the user may copy items of this kind. A copy of a session is a new session, which needs a permission. */
export const canCopy = (type: AgendaKind) => type !== 'liveSession' || permissions.value.accessSessions

const MINUTE = 60_000
const minutesBetween = (start: Date, end: Date) => Math.round((end.getTime() - start.getTime()) / MINUTE)

const movedStart = (item: AgendaItem, from: Date, to: Date): Pick<ItemChange, 'day' | 'date'> => {
  if (!isAllDay(item)) return { date: to }
  const day = dayAfter(plannedDay(item), daysBetween(dayOf(from), dayOf(to)))
  return { day, date: atNoon(day) }
}

/** Converts a drag on the calendar to a change of the item. */
export const changeOf = (
  { entry, start, end, stretched }: Pick<Move<AgendaEntryData>, 'entry' | 'start' | 'end' | 'stretched'>,
  item: AgendaItem,
): ItemChange => ({
  type: entry.item.eventoType,
  item,
  ...movedStart(item, entry.start, start),
  duration: stretched ? minutesBetween(start, end) : item.duration,
  stretched,
})

/** Returns the change that moves the item to another day, at the same time of day. */
export const changeToDay = (type: AgendaKind, item: AgendaItem, day: Day): ItemChange => {
  const from = plannedAt(item)
  const to = addDays(from, daysBetween(dayOf(from), day))
  return { type, item, ...movedStart(item, from, to), duration: item.duration, stretched: false }
}

/** Returns only the fields that the drag has changed, so that changes by other users to other fields are kept. */
const timesOf = ({ day, date, duration, stretched }: ItemChange) => (stretched ? { duration } : { day, date })

/** Saves the new times of one item or, with the id of its series, also of the following dates. */
const saveTimes = (change: ItemChange, duplicate: boolean, series?: string) => {
  const { type, item } = change
  const times = timesOf(change)
  const options = { start: itemBeforeEdit(item), ...(!series && { duplicate }) }
  if (type !== 'liveSession') return sendEdit[type](item._id, times, options, series)
  const session = { _liveSessionId: item._id, _dateTime: times.date, _duration: times.duration, ...options }
  return series
    ? callQuietly('editRecurrentMeeting', { ...session, _repeatSession: series, timezone: timeZone() })
    : callQuietly('editMeetingDate', session)
}

/**
 * Asks for confirmation if the participants of a copied session do not have enough vouchers. Returns whether to copy
 * the session.
 */
export const confirmCopy = ({ type, item, date }: ItemChange) => {
  const { _id, useVoucher, participants, categorySession } = item as LiveSession
  if (type !== 'liveSession' || !useVoucher || !participants?.length || !categorySession) return true
  const session = { date, categorySession: { _id: categorySession._id } }
  return confirmMissingVouchers({ _id, forCopy: true, participants: [...participants], ...session })
}

export const isOfSeries = (choice?: MoveChoice) =>
  choice === 'updateRecurrent' || choice === 'changeDurationRecurrent'

/** Saves the change. Returns the clients who are affected by it. */
export const saveChange = async (change: ItemChange, choice: MoveChoice): Promise<AffectedClients> => {
  const { type, item } = change
  const series = isOfSeries(choice) ? seriesIdOf(type, item) : undefined
  const saved = await saveTimes(change, choice === 'duplicate', series)
  // Only a single session is returned. A copy has an id of its own.
  const { _id } = saved ?? item
  if (type !== 'liveSession') return {}
  const clientsIds = choice === 'duplicate' ? [] : expectingClients(item as LiveSession)
  return { clientsIds, sessionIds: [_id], ofSeries: series ? 'following' : undefined }
}
