/**
 * The collections that screens read, for example with `Clients.findOne(id)`. They contain the documents to which the
 * page has subscribed. Effects that read them run again when a result changes.
 */
import type { CollectionName } from '@/both/collectionNames'
import type { ReadTable } from '@/both/tables'
import { tables } from './cache'

/** A collection that can only be read. To change documents, screens call methods of the server. */
export interface Collection<D extends { _id: string }> extends ReadTable<D> {
  readonly collection: CollectionName
}

type ReadOnly<T> = T extends ReadTable<infer D> ? Collection<D> : never
const readOnly = tables as {
  readonly [Name in CollectionName]: ReadOnly<(typeof tables)[Name]> & { readonly collection: Name }
}
export const {
  Exercises,
  Workouts,
  FilesForClients,
  Guests,
  Clients,
  Messages,
  Professionals,
  CalEvents,
  Food,
  NutritionPlans,
  Leads,
  Activity,
  ConsentsLog,
  Recipes,
  VideoSessions,
  LiveSessions,
  Addons,
  CalEventsProf,
  RecentTasks,
  Conversations,
  Programs,
  ProgramsNutrition,
  SubscriptionPlans,
  ItemsToValidate,
  Forms,
  GroupsPlanNutri,
  CommunityGroups,
  CalEventsCommunity,
  Tags,
  Receipts,
  Notes,
  CalEventsNutrition,
  EmailRegister,
  PrivateEvents,
  Reminders,
  ActivityHistory,
  SessionTypes,
  Appointments,
  Images,
  Documents,
  VoiceNotes,
  Users,
} = readOnly

export { fileLink, storedFileLink } from './files'
