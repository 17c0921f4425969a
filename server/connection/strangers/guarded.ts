import type { Appointment } from '@/both/contract/appointments'
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { LibraryDocument } from '@/both/contract/documents'
import type { LiveSession } from '@/both/contract/liveSessions'
import { isSame } from '@/both/edits'
import { TO_PLAN, type Permission } from '@/both/permissions'
import type { Change } from '../../store/store'

type Guarded = { readonly [permission in Permission]?: unknown }

/** By collection, what takes a permission to give or take, whichever way leads there. */
const GUARDED: { readonly [collection: string]: (document: never) => Guarded } = {
  Clients: ({ documents = [], personalData, subscriptionData }: Client) => ({
    fileClient: documents,
    addForms: personalData.forms?.map(({ id }) => id),
    // Whoever leads a session takes it off a pack.
    accessPlanAndProducts: subscriptionData.sessionVouchers?.map(({ id, name, sessions, endDay }) => [
      ...[id, name, sessions, endDay],
    ]),
    editUserInfo: [subscriptionData.archived, subscriptionData.archivedAt],
  }),
  FilesForClients: ({ visibleAllClients, removed }: LibraryDocument & { removed?: boolean }) => ({
    fileClient: (!removed && visibleAllClients) || undefined,
  }),
  Appointments: (offer: Appointment) => ({ accessSessions: offer }),
  // Whoever leads a session may change and cancel it.
  LiveSessions: (session: LiveSession) => ({ accessSessions: [session._id, !!session.public] }),
  CalEvents: (event: CalEvent) =>
    event.type === 'liveSession' ? {} : { [TO_PLAN[event.type] ?? 'none']: event },
  // Everybody may change the own name, which stands in what that person has made.
  Forms: ({ ownerName: _, ...form }: { ownerName?: string }) => ({ addForms: form }),
}

/** The permissions that somebody needs to bring this about. */
export function neededFor({ collection, before, after }: Change): Permission[] {
  // What every new client begins with is the owner's gift.
  if (collection === 'Clients' && !before) return []
  const guardedIn = (document?: object) => (document && GUARDED[collection]?.(document as never)) ?? {}
  const [was, is] = [guardedIn(before), guardedIn(after)]
  const names = Object.keys({ ...was, ...is }) as (Permission | 'none')[]
  return names.filter(name => name !== 'none' && !isSame(was[name], is[name])) as Permission[]
}
