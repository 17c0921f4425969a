import type { AgendaItem } from './contract/agenda'
import type { Person } from './methods/define'

/** The four kinds of agenda items. `series` is the name of the field that contains the id of the item's series. */
export const AGENDA_KINDS = {
  liveSession: { collection: 'LiveSessions', series: 'repeatSession' },
  calEventProf: { collection: 'CalEventsProf', series: 'repeatEvent' },
  reminder: { collection: 'Reminders', series: 'repeatReminder' },
  privateEvent: { collection: 'PrivateEvents', series: 'repeatPrivateEvent' },
} as const
export type AgendaKind = keyof typeof AGENDA_KINDS

export const seriesIdOf = (kind: AgendaKind, item: object) =>
  (item as { readonly [field: string]: unknown })[AGENDA_KINDS[kind].series] as string | undefined

/** Whether an item takes the whole day. Such meetings have the duration -1, and such reminders the field `allDay`. */
export const isAllDay = (item: Pick<AgendaItem, 'duration'> & { readonly allDay?: boolean }) =>
  item.duration === -1 || !!item.allDay

/**
 * Whether a team member may move, change and delete an item. Members may change all items on their own agenda, and
 * private events that they have created for colleagues. The team's owner may also change all other items, except
 * private events.
 */
export const mayManage = (
  { role, professional }: Pick<Person, 'role' | 'professional'>,
  kind: AgendaKind,
  { owner, madeBy }: Pick<AgendaItem, 'owner'> & { readonly madeBy?: unknown },
) =>
  !!professional &&
  (owner === professional._id ||
    (kind === 'privateEvent' ? madeBy === professional._id : role === 'professional'))
