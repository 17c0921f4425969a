import type { AgendaItem } from './contract/agenda'
import type { Person } from './methods/define'

/** The four kinds of agenda items, with their collection and the field that contains the id of their series. */
export const AGENDA_KINDS = {
  liveSession: { collection: 'LiveSessions', series: 'repeatSession' },
  calEventProf: { collection: 'CalEventsProf', series: 'repeatEvent' },
  reminder: { collection: 'Reminders', series: 'repeatReminder' },
  privateEvent: { collection: 'PrivateEvents', series: 'repeatPrivateEvent' },
} as const
export type AgendaKind = keyof typeof AGENDA_KINDS

export const seriesIdOf = (kind: AgendaKind, item: object) =>
  (item as { readonly [field: string]: unknown })[AGENDA_KINDS[kind].series] as string | undefined

/** A meeting that takes the whole day has the duration -1. A reminder has the field `allDay`. */
export const isAllDay = (item: Pick<AgendaItem, 'duration'> & { readonly allDay?: boolean }) =>
  item.duration === -1 || !!item.allDay

/**
 * Whether a person may move, change and delete an item on an agenda of their team. Everybody may do so with their own
 * items, and the team's owner with all items except private events. A private event on another person's agenda can also
 * be changed by the person who created it.
 */
export const mayManage = (
  { role, professional }: Pick<Person, 'role' | 'professional'>,
  kind: AgendaKind,
  { owner, madeBy }: Pick<AgendaItem, 'owner'> & { readonly madeBy?: unknown },
) =>
  !!professional &&
  (owner === professional._id ||
    (kind === 'privateEvent' ? madeBy === professional._id : role === 'professional'))
