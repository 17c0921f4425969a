import type { AgendaItem } from './contract/agenda'
import type { Person } from './methods/define'

/** The four kinds of things on an agenda: where they are stored, and which field the dates of a series share. */
export const AGENDA_KINDS = {
  liveSession: { collection: 'LiveSessions', series: 'repeatSession' },
  calEventProf: { collection: 'CalEventsProf', series: 'repeatEvent' },
  reminder: { collection: 'Reminders', series: 'repeatReminder' },
  privateEvent: { collection: 'PrivateEvents', series: 'repeatPrivateEvent' },
} as const
export type AgendaKind = keyof typeof AGENDA_KINDS

export const seriesIdOf = (kind: AgendaKind, item: object) =>
  (item as { readonly [field: string]: unknown })[AGENDA_KINDS[kind].series] as string | undefined

/** A meeting says by its length that it takes the whole day, a reminder by a mark. */
export const isAllDay = (item: Pick<AgendaItem, 'duration'> & { readonly allDay?: boolean }) =>
  item.duration === -1 || !!item.allDay

/**
 * Whether somebody may move, change and delete what a colleague of the same team, or nobody else, has on the agenda:
 * the owner of a team everything but the private events of others, everybody what is their own or what they have put
 * there themselves.
 */
export const mayManage = (
  { role, professional }: Pick<Person, 'role' | 'professional'>,
  kind: AgendaKind,
  { owner, madeBy }: Pick<AgendaItem, 'owner'> & { readonly madeBy?: unknown },
) =>
  !!professional &&
  (owner === professional._id ||
    (kind === 'privateEvent' ? madeBy === professional._id : role === 'professional'))
