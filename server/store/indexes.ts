import type { TableName } from './serverTables'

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
  CareTimes: ['clientId', 'memberId'],
  CardAccounts: ['code', 'login'],
  CardCharges: ['account', 'invoice'],
  CardCoupons: ['account'],
  CardInvoices: ['account', 'customer', 'subscription'],
  ClientMeals: ['clientId'],
  CardMovements: ['account'],
  CardPayouts: ['account'],
  CardSetups: ['secret'],
  Clients: [
    'userId',
    'subscriptionData.professionalId',
    'subscriptionData.collaboratorId',
    'subscriptionData.stripeCustomer',
    'subscriptionData.stripeSubscription',
  ],
  CommunityGroups: ['owner'],
  Conversations: ['clientId', 'professionalId', 'managerId', 'collaboratorId'],
  Documents: FILES,
  Exercises: [...LIBRARY, 'images'],
  FilesForClients: LIBRARY,
  Food: LIBRARY,
  Forms: ['owner', ...LIBRARY],
  GroupsPlanNutri: LIBRARY,
  Guests: ['professionalId', 'email'],
  Images: FILES,
  ItemsToValidate: ['team'],
  Leads: ['professionalId', 'email'],
  LiveSessions: ['owner', 'participants'],
  Messages: ['from._id', 'to._id'],
  Notes: ['clientId'],
  NutritionPlans: LIBRARY,
  PasswordLinks: ['userId'],
  PrivateEvents: ['owner'],
  Professionals: [
    'userId',
    'subscriptionData.teamProfessional',
    'subscriptionData.promoCode',
    'personalData.subdomain',
    'personalData.referralCode',
    'paymentsData.stripe_user_id',
  ],
  Programs: LIBRARY,
  ProgramsNutrition: LIBRARY,
  Receipts: ['professionalId', 'clientId'],
  RecentTasks: ['clientId'],
  Recipes: [...LIBRARY, 'images'],
  Reminders: ['owner', 'professionals'],
  SessionTypes: LIBRARY,
  SubscriptionPlans: ['owner'],
  Tags: ['professionalId'],
  Tokens: ['userId'],
  Users: ['email'],
  VideoSessions: LIBRARY,
  VoiceNotes: FILES,
  VoucherRenewals: ['clientId', 'team'],
  WaitingMails: ['to'],
  Workouts: LIBRARY,
}

/** Where a date tells whether a document is worth reading: whoever looks for a month is spared all the others. */
export const dates: { readonly [Name in TableName]?: string } = {
  CalEvents: 'date',
  CalEventsNutrition: 'date',
}
