import type { TableName } from './store'

const LIBRARY = ['team', 'public'] as const
/** Who has uploaded a file, and whom it is about. */
const FILES = ['userId', 'meta.clientId', 'meta.from', 'meta.to'] as const

/**
 * The fields by which the documents of a collection are looked up: one value, or one of several (`$in`), finds
 * them without a look at all the others. Whoever looks for documents in a new way adds the path here.
 */
export const indexes: { readonly [Name in TableName]?: readonly string[] } = {
  Activity: ['userId'],
  ActivityHistory: ['professionalId'],
  Addons: ['professionalId'],
  Appointments: ['owner'],
  CalEvents: ['clientId', 'payload._id', 'workout._id', 'calEventCommunityOrigin'],
  CalEventsCommunity: ['groupId', 'owner'],
  CalEventsNutrition: ['clientId', 'repeatNutrition'],
  CalEventsProf: ['owner', 'participants'],
  MeetingAccounts: ['code', 'token'],
  CardAccounts: ['code', 'login'],
  CardCharges: ['account', 'invoice'],
  CardCoupons: ['account'],
  CardEvents: ['account'],
  CardInvoices: ['account', 'customer'],
  ClientMeals: ['clientId'],
  CardMovements: ['account'],
  CardPayouts: ['account'],
  Clients: [
    'userId',
    'subscriptionData.professionalId',
    'subscriptionData.collaboratorId',
    'subscriptionData.stripeCustomer',
  ],
  CommunityGroups: ['owner'],
  Conversations: ['clientId', 'professionalId', 'managerId', 'collaboratorId'],
  Documents: FILES,
  Exercises: LIBRARY,
  FilesForClients: LIBRARY,
  Food: LIBRARY,
  Forms: ['owner', ...LIBRARY],
  GroupsPlanNutri: LIBRARY,
  Guests: ['professionalId', 'email'],
  Images: FILES,
  ItemsToValidate: ['team'],
  Leads: ['professionalId'],
  LiveSessions: ['owner', 'participants'],
  Messages: ['from._id', 'to._id'],
  Notes: ['clientId'],
  NutritionPlans: LIBRARY,
  PasswordLinks: ['userId'],
  PrivateEvents: ['owner'],
  Professionals: ['userId', 'subscriptionData.teamProfessional', 'personalData.subdomain'],
  Programs: LIBRARY,
  ProgramsNutrition: LIBRARY,
  Receipts: ['professionalId', 'clientId'],
  RecentTasks: ['clientId'],
  Recipes: LIBRARY,
  Reminders: ['owner', 'professionals'],
  SessionTypes: LIBRARY,
  SubscriptionPlans: ['owner'],
  Tags: ['professionalId'],
  Tokens: ['userId'],
  Users: ['email'],
  VideoSessions: LIBRARY,
  VoiceNotes: FILES,
  VoucherRenewals: ['clientId', 'team'],
  Workouts: LIBRARY,
}
