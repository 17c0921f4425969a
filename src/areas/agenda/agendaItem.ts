import { isAllDay, type AgendaKind } from '@/both/agendaKinds'
import { isFull, isOver } from '@/both/bookingLimits'
import type { AgendaItem } from '@/both/contract/agenda'
import type { ItemAtStart } from '@/both/contract/agendaFields'
import type { LiveSession } from '@/both/contract/liveSessions'
import { fullName } from '@/both/people'
import { CalEventsProf, Clients, LiveSessions, PrivateEvents, Reminders } from '@/collections'
import { formatHour } from '@/core/helpers/dateTime'
import { plannedAt } from '@/core/helpers/days'
import { professional } from '@/core/whoAmI'
import { t } from '@/i18n'

export { isAllDay }

/** Identifies an item of the agenda by its kind and its id. */
export interface AgendaItemRef {
  _id: string
  type: AgendaKind
}

export const COLLECTIONS = {
  liveSession: LiveSessions,
  calEventProf: CalEventsProf,
  reminder: Reminders,
  privateEvent: PrivateEvents,
}

export const agendaItem = ({ type, _id }: AgendaItemRef): AgendaItem | undefined =>
  COLLECTIONS[type].findOne(_id)

/**
 * Returns the item without its participants. Server calls send it as `start`, the item as it was before the edit, so
 * that the server can keep changes by other users.
 */
export const itemBeforeEdit = (item: AgendaItem): ItemAtStart => {
  const { participants: _, participantsLog: __, ...itemWithoutPeople } = item as LiveSession
  return itemWithoutPeople
}

/** Returns the title of an item. Returns "busy" for a private event of another team member who has hidden the title. */
export const titleOf = (item: AgendaItem, viewer = professional.value?._id) =>
  'publicName' in item && item.publicName === 'bussy' && item.owner !== viewer && item.madeBy !== viewer
    ? t('createEventFlow.BUSSY')
    : item.title

/**
 * Returns the name of the only participant of a session. Undefined if there are several participants, or if the user
 * may not see this client.
 */
export const onlyParticipantName = ({ participants = [] }: Pick<LiveSession, 'participants'>) => {
  const client = participants.length === 1 ? Clients.findOne(participants[0]!) : undefined
  return client && fullName(client)
}

/** Returns the name of a single participant, or the number of participants. Empty without participants. */
export const participantsText = (session: Pick<LiveSession, 'participants'>) => {
  const count = session.participants?.length
  if (!count) return ''
  return (
    onlyParticipantName(session) ??
    `${count}\u00a0${t(`dashboard.activity.${count === 1 ? 'PARTICIPANT' : 'PARTICIPANTS'}`)}`
  )
}

/** Returns an icon and a text that say whether clients can book the session. */
export const bookingStatus = (session: LiveSession, now: Date) => {
  if (isOver(session, now))
    return { icon: 'support-success', text: t('dashboard.livesessions.FINISHEDLABEL') } as const
  if (!session.public) return { icon: 'misc-lock', text: t('dashboard.livesessions.NONRESERVABLE') } as const
  if (isFull(session))
    return { icon: 'actions-close', text: t('dashboard.livesessions.NOVACANCIES') } as const
  return { icon: 'support-circle-success', text: t('modals.newsession.RESERVABLE'), isOpen: true } as const
}

/** Compares two items: all-day items first, then by start. */
export const byTime = (one: AgendaItem, other: AgendaItem) =>
  Number(isAllDay(other)) - Number(isAllDay(one)) || plannedAt(one).getTime() - plannedAt(other).getTime()

export const endOf = ({ date, duration }: Pick<AgendaItem, 'date' | 'duration'>) =>
  new Date(date.getTime() + duration * 60_000)

/** Returns the start and end of an item, such as "10:00–11:00", or "All day". */
export const timeOf = (item: AgendaItem) => {
  if (isAllDay(item)) return t('dashboard.nexttasks.ALLDAY')
  return formatHour(item.date) + (item.duration ? `–${formatHour(endOf(item))}` : '')
}
