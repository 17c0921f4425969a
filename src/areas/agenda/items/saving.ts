/**
 * Saves the form of an agenda item. `createItem` creates an item or a whole series. `editItem` sends only the changed
 * fields, together with the item as it was before the edit, so that the server can keep changes by other users. Each
 * kind of item has its own calls and field names.
 */
import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import { isSame } from '@/both/edits'
import { randomId } from '@/both/ids'
import { addressOf } from '@/areas/tasks'
import { callQuietly } from '@/core/connection'
import { minutesBetween } from '@/core/helpers/clock'
import { formatShortDay } from '@/core/helpers/dateTime'
import { atNoon, atTime, dayOf } from '@/core/helpers/days'
import { datesOf } from '@/core/helpers/repetition'
import { t } from '@/i18n'
import type { Edit } from '@/kit/forms'
import type { AffectedClients } from './clientsWithoutMail'
import type { ItemValues } from './itemValues'
import { sendEdit } from '../sendEdit'
import { audienceOf, termsOf } from '../sessions/bookable'
import { createSessions, timeZone } from '../sessions/sessions'
import { sentParticipants } from '../participants/participants'

/** Returns the date, and the duration in minutes. All-day meetings have the duration -1. */
const timesOf = ({ type, day, allDay, from, until }: ItemValues) =>
  allDay
    ? { day, date: atNoon(day!), duration: type === 'calEventProf' ? -1 : 0 }
    : { date: atTime(day!, from), duration: minutesBetween(from, until) }

/** Returns the date of the item or, if the item repeats, all its dates. */
export const datesFor = (values: ItemValues) =>
  datesOf(values.repetition, timesOf(values).date, { withLastDay: true })

/** Says how many dates a series has, and names the first and the last. Undefined for a single date. */
export const seriesText = (values: ItemValues) => {
  const dates = datesFor(values).map(date => date.getTime())
  if (dates.length < 2) return undefined
  const [from, until] = [Math.min(...dates), Math.max(...dates)].map(date => formatShortDay(new Date(date)))
  return t('createEventFlow.DATES', { count: dates.length, from, until })
}

const placeOf = (values: ItemValues) => ({
  sessionType: values.sessionType,
  url: addressOf(values),
  location: values.sessionType === 'face2face' ? values.location.trim() : '',
})

const textsOf = ({ title, details }: ItemValues) => ({ title: title.trim(), details })

const sessionOf = (values: ItemValues) => ({
  ...textsOf(values),
  ...placeOf(values),
  ...termsOf(values),
  duration: timesOf(values).duration,
  sessionSource: values.sessionType === 'online' ? values.source : undefined,
  categorySession: { _id: values.category?._id ?? '' },
  image: values.image,
})
const meetingOf = (values: ItemValues) => ({
  ...textsOf(values),
  ...placeOf(values),
  ...timesOf(values),
})
const reminderOf = (values: ItemValues) => ({
  ...textsOf(values),
  ...timesOf(values),
  allDay: values.allDay,
})
const privateEventOf = (values: ItemValues) => ({
  ...textsOf(values),
  ...timesOf(values),
  location: values.location.trim(),
  publicName: values.publicName === 'bussy' ? 'bussy' : values.title.trim(),
})

/** Creates the item. A series is created in one call with all its dates. */
export const createItem = (values: ItemValues) => {
  const { type, owner, members, allDay } = values
  const dates = datesFor(values)
  const { participants, inverseSearch, clientsTag } = sentParticipants(values.clients)
  if (type === 'liveSession') {
    const audience = {
      ...audienceOf(values),
      _profId: owner,
      _inverseSearch: inverseSearch,
      _clientsTag: clientsTag,
    }
    return createSessions({ ...sessionOf(values), participants }, dates, audience)
  }
  const [start, ...others] = dates.map(date => ({ date, ...(allDay && { day: dayOf(date) }) }))
  const series = others.length ? randomId() : undefined
  const first = { ...start!, ...(series && { recurrence: values.repetition.weekDays }) }
  if (type === 'calEventProf') {
    const meeting = { ...meetingOf(values), ...first, participants: members, repeatEvent: series }
    return callQuietly('createCalEventProf', meeting, owner, others)
  }
  if (type === 'privateEvent') {
    const event = { ...privateEventOf(values), ...first, owner, repeatPrivateEvent: series }
    return callQuietly('createPrivateEvent', event, others)
  }
  const people = { owner, professionals: members, participants, repeatReminder: series }
  const reminder = { ...reminderOf(values), ...first, ...people }
  return callQuietly('createReminder', { reminder, inverseSearch, clientsTag }, others)
}

type EditCall = (id: string, edit: Edit<ItemValues>, series?: string) => Promise<unknown>

interface ChangedClients {
  participants?: string[]
  inverseSearch?: boolean
  clientsTag?: string[]
  oldParticipants?: string[]
}
/**
 * Returns the arguments for changed participants. Empty if the user has not changed the participants. With
 * `oldParticipants`, the server can keep clients who have booked while the form was open.
 */
const changedClients = ({ edited, start }: Edit<ItemValues>): ChangedClients =>
  isSame(edited.clients, start.clients)
    ? {}
    : { ...sentParticipants(edited.clients), oldParticipants: start.clients.people.map(({ _id }) => _id) }

const idsOf = ({ clients }: ItemValues) => clients.people.map(({ _id }) => _id)
/**
 * Returns the clients who are affected by an edit of a session. These are all participants if the time has changed, or
 * if the clients are not chosen by name. Otherwise, only clients who were added or removed. If the session was moved into
 * the past, these are its previous participants. With `series`, the edit also changes the following dates, which may be
 * in the future even if the session is not.
 */
export const affectedClients = (
  _id: string,
  { edited, start }: Pick<Edit<ItemValues>, 'edited' | 'start'>,
  series?: string,
): AffectedClients => {
  const [times, before] = [timesOf(edited), timesOf(start)]
  if (edited.type !== 'liveSession') return {}
  const [newIds, oldIds] = [idsOf(edited), idsOf(start)]
  const ofSeries = series ? ('following' as const) : undefined
  const [isPast, wasPast] = [times, before].map(({ date }) => date < new Date())
  if (isPast && !wasPast) return { clientsIds: oldIds, ...(series && { sessionIds: [_id], ofSeries }) }
  if (isPast && !series) return {}
  const isNamed = edited.clients.by === 'names' && !edited.clients.allBut
  const clientsIds = isNamed
    ? [...newIds.filter(id => !oldIds.includes(id)), ...oldIds.filter(id => !newIds.includes(id))]
    : []
  return isNamed && isSame(times, before) ? { clientsIds } : { clientsIds, sessionIds: [_id], ofSeries }
}

/**
 * Returns a function that picks the fields that the user has changed. The other fields are not sent, because they may
 * differ on other dates of the series, and other users may have changed them.
 */
const pickChanges =
  <Content extends object>(contentOf: (values: ItemValues) => Content) =>
  ({ edited, start }: Edit<ItemValues>) => {
    const before = contentOf(start)
    const fields = Object.entries(contentOf(edited)) as [keyof Content, unknown][]
    return Object.fromEntries(
      fields.filter(([name, value]) => !isSame(value, before[name])),
    ) as Partial<Content>
  }

const sessionChanges = pickChanges(values => {
  const { title, details, url, sessionType, location, duration, ...session } = sessionOf(values)
  const { date } = timesOf(values)
  return {
    _dateForCalEvent: date,
    _dateTime: date,
    _title: title,
    _details: details,
    _duration: duration,
    _url: url,
    _location: location,
    _sessionType: sessionType,
    _sessionSource: session.sessionSource,
    _sessionIsPublic: session.public,
    _sessionLimit: session.limit,
    _useVoucher: session.useVoucher,
    ...audienceOf(values),
    image: session.image ?? '',
    categorySession: session.categorySession,
    profId: values.owner,
  }
})
const editSession: EditCall = (_id, edit, series) => {
  const { participants, inverseSearch, clientsTag, oldParticipants } = changedClients(edit)
  const args = {
    _liveSessionId: _id,
    _timezone: timeZone(),
    ...sessionChanges(edit),
    _participants: participants,
    _inverseSearch: inverseSearch,
    _clientsTag: clientsTag,
    oldParticipants,
    start: edit.start.begun!,
  }
  if (series) return callQuietly('updateRepeatSessions', { ...args, _repeatSession: series })
  return callQuietly('editMeeting', args)
}

const meetingChanges = pickChanges(values => ({
  ...meetingOf(values),
  owner: values.owner,
  participants: values.members,
}))
const editMeeting: EditCall = (id, edit, series) => {
  const { members, begun } = edit.start
  return sendEdit.calEventProf(id, meetingChanges(edit), { oldParticipants: members, start: begun! }, series)
}

const reminderChanges = pickChanges(values => ({
  ...reminderOf(values),
  owner: values.owner,
  professionals: [...values.members, values.owner!],
}))
const editReminder: EditCall = (id, edit, series) => {
  const { participants, inverseSearch, clientsTag, oldParticipants } = changedClients(edit)
  const reminder = { ...reminderChanges(edit), participants, inverseSearch }
  const { members, owner, begun } = edit.start
  const before = { oldParticipants, oldProfessionals: [...members, owner!], start: begun! }
  return sendEdit.reminder(id, reminder, { _clientsTag: clientsTag, ...before }, series)
}

const privateEventChanges = pickChanges(values => ({ ...privateEventOf(values), owner: values.owner }))
const editPrivateEvent: EditCall = (id, edit, series) =>
  sendEdit.privateEvent(id, privateEventChanges(edit), { start: edit.start.begun! }, series)

const EDIT_CALLS: Record<AgendaKind, EditCall> = {
  liveSession: editSession,
  calEventProf: editMeeting,
  reminder: editReminder,
  privateEvent: editPrivateEvent,
}

/** Changes one item or, with the id of its series, also the following dates. */
export const editItem: EditCall = (id, edit, series) => EDIT_CALLS[edit.edited.type](id, edit, series)

/** Builds an item from the values of the form, for the preview. */
export const previewOf = (values: ItemValues): AgendaItem => {
  const { type, owner = '' } = values
  const preview = { _id: 'preview', owner, ...textsOf(values), ...timesOf(values) }
  if (type === 'reminder') return { ...preview, allDay: values.allDay, professionals: [] }
  if (type === 'privateEvent') return { ...preview, location: values.location }
  const { url, ...place } = placeOf(values)
  const session = { ...preview, ...place, joinURL: url, source: values.source }
  if (type !== 'liveSession') return session
  const { _tagsSelected: tags } = audienceOf(values)
  return { ...session, ...termsOf(values), tags, categorySession: values.category }
}

/** Builds an item from the values of the form. For a series, this is the item with the first date. */
export const firstItemOf = (values: ItemValues): AgendaItem => {
  const dates = datesFor(values).map(date => date.getTime())
  return { ...previewOf(values), date: new Date(Math.min(...dates)) }
}
