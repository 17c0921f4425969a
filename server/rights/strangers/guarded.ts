import type { Appointment } from '@/both/contract/appointments'
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { LibraryDocument } from '@/both/contract/documents'
import type { LiveSession } from '@/both/contract/liveSessions'
import { isSame } from '@/both/edits'
import { PERMISSIONS_TO_PLAN, type Permission } from '@/both/permissions'
import type { Change } from '../../store/store'

type Guarded = { readonly [permission in Permission]?: unknown }

/**
 * For each collection, a function that returns the protected parts of a document. Each part has the name of the
 * permission that a team member needs to change it.
 */
const GUARDED: { readonly [collection: string]: (document: never) => Guarded } = {
  Clients: ({ documents = [], personalData, subscriptionData }: Client) => ({
    fileClient: documents,
    addForms: personalData.forms?.map(({ id }) => id),
    // Leaves out for which sessions a voucher was used: every team member who leads a session may change this.
    accessPlanAndProducts: subscriptionData.sessionVouchers?.map(({ id, name, sessions, endDay }) => [
      ...[id, name, sessions, endDay],
    ]),
    editUserInfo: [subscriptionData.archived, subscriptionData.archivedAt],
  }),
  FilesForClients: ({ visibleAllClients, removed }: LibraryDocument & { removed?: boolean }) => ({
    fileClient: (!removed && visibleAllClients) || undefined,
  }),
  // Everybody may withdraw their own hours.
  Appointments: ({ active: _active, removed: _removed, updatedAt: _updatedAt, ...offer }: Appointment) => ({
    accessSessions: offer,
  }),
  // Only creating, deleting and publishing a session needs the permission. Everybody who leads a session may change and
  // cancel it.
  LiveSessions: (session: LiveSession) => ({ accessSessions: [session._id, !!session.public] }),
  CalEvents: (event: CalEvent) =>
    event.type === 'liveSession' ? {} : { [PERMISSIONS_TO_PLAN[event.type] ?? 'none']: event },
  // The owner's name is left out, because it changes in all forms when users change their own name.
  Forms: ({ ownerName: _, ...form }: { ownerName?: string }) => ({ addForms: form }),
}

/** Returns the permissions that a user needs for this change. */
export function permissionsFor({ collection, before, after }: Change): Permission[] {
  // New clients automatically get forms of the team's owner. The user who adds a client needs no permission for these.
  if (collection === 'Clients' && !before) return []
  const guardedIn = (document?: object) => (document && GUARDED[collection]?.(document as never)) ?? {}
  const [was, is] = [guardedIn(before), guardedIn(after)]
  const names = Object.keys({ ...was, ...is }) as (Permission | 'none')[]
  return names.filter(name => name !== 'none' && !isSame(was[name], is[name])) as Permission[]
}
