/**
 * For each collection, lists the indexed fields, the long fields, and the date field for queries that select a period.
 * `store.ts` reads these lists. The indexed values are stored, and updated at the next start after a list has changed.
 */
import type { TableName } from './serverTables'

const LIBRARY = ['team', 'public'] as const
/**
 * The indexed fields of uploaded files: the user who has uploaded a file, and the people whom the file is about or was
 * sent to.
 */
const FILES = ['userId', 'meta.clientId', 'meta.from', 'meta.to'] as const

/** The path of the voice notes in messages that a program sends. */
export const NOTES_IN_PROGRAMS = 'program.weeks.weekDays.dayTasks.content.id'

export const PHOTOS_OF_LANDING_PAGE = [1, 2, 3, 4, 5, 6, 7, 8].map(
  at => `landingInfo.transformations.transformation${at}`,
)

/**
 * Whether a value of an indexed field is added to the index. Fields named `content` can contain long texts, which would
 * fill the memory. Of their values, only names of files are indexed: one word of 17 or more characters, with or without
 * an extension.
 */
export const isIndexedValue = (path: string, value: unknown) =>
  !/(^|\.)content$/.test(path) || /^\w{17,}(\.\w+)?$/.test(String(value))

/**
 * The indexed fields of each collection. A query for one value of such a field, or for one of several (`$in`), reads
 * only the matching documents. When you write a query that looks up documents by another field, add its path here.
 */
export const indexes: { readonly [Name in TableName]?: readonly string[] } = {
  Activity: ['userId'],
  ActivityHistory: ['professionalId', 'clientId'],
  Addons: ['professionalId'],
  Appointments: ['owner', 'image'],
  CalEvents: [
    ...['clientId', 'payload._id', 'workout._id', 'formId', 'calEventCommunityOrigin'],
    ...['photo.front', 'photo.side', 'photo.back', 'workout.images', 'content.id'],
  ],
  CalEventsCommunity: ['groupId', 'owner', 'content'],
  CalEventsNutrition: ['clientId', 'repeatNutrition'],
  CalEventsProf: ['owner', 'participants'],
  MeetingAccounts: ['code', 'token'],
  CareTimes: ['clientId', 'memberId'],
  CardAccounts: ['code', 'login'],
  CardCharges: ['account', 'invoice'],
  CardCoupons: ['account'],
  CardInvoices: ['account', 'customer', 'subscription', 'coupon'],
  CardSubscriptions: ['discount.coupon.id'],
  ClientMeals: ['clientId'],
  CardMovements: ['account'],
  CardPayouts: ['account'],
  CardSetups: ['secret'],
  Clients: [
    'userId',
    'personalData.email',
    'subscriptionData.professionalId',
    'subscriptionData.collaboratorId',
    'subscriptionData.stripeCustomer',
    'subscriptionData.stripeSubscription',
    ...['imgId', 'evolution.photos.front', 'evolution.photos.side', 'evolution.photos.back'],
  ],
  CommunityGroups: ['owner', 'imgId'],
  Conversations: ['clientId', 'professionalId', 'managerId', 'collaboratorId'],
  Documents: FILES,
  DueWork: ['payload.shared.content'],
  Exercises: [...LIBRARY, 'images'],
  FilesForClients: [...LIBRARY, 'docId'],
  Food: LIBRARY,
  Forms: ['owner', ...LIBRARY],
  GroupsPlanNutri: LIBRARY,
  Guests: ['professionalId', 'email', 'pictureId'],
  Images: FILES,
  ItemsToValidate: ['team', 'docId', 'images', NOTES_IN_PROGRAMS],
  Leads: ['professionalId', 'email'],
  LiveSessions: [
    'owner',
    'participants',
    'participantsLog.clientId',
    'clientsQueue',
    'fromAppointment',
    'image',
  ],
  Messages: ['from._id', 'to._id', 'content'],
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
    ...['personalData.images.profileId', 'personalData.images.logoId'],
    ...PHOTOS_OF_LANDING_PAGE,
  ],
  Programs: [...LIBRARY, NOTES_IN_PROGRAMS],
  ProgramsNutrition: LIBRARY,
  Receipts: ['professionalId', 'clientId'],
  RecentTasks: ['clientId'],
  Recipes: [...LIBRARY, 'images'],
  Reminders: ['owner', 'professionals'],
  SentBack: ['docId', 'images', NOTES_IN_PROGRAMS],
  SessionTypes: LIBRARY,
  SubscriptionPlans: ['owner'],
  Tags: ['professionalId'],
  Tokens: ['userId'],
  Users: ['email', 'playerId'],
  VideoSessions: LIBRARY,
  VoiceNotes: FILES,
  VoucherRenewals: ['clientId', 'team'],
  WaitingMails: ['to'],
  Workouts: LIBRARY,
}

/**
 * Long fields, which hold most of a document's data. Queries that do not need them, such as those for lists, read the
 * documents without them.
 */
export const longFields: { readonly [Name in TableName]?: readonly string[] } = {
  NutritionPlans: ['meals'],
  Programs: ['program'],
  ProgramsNutrition: ['program', 'plans'],
  Workouts: ['exercises'],
}

/** The date field of collections that are often queried for a period. Documents outside of the period are not read. */
export const dateFields: { readonly [Name in TableName]?: string } = {
  ActivityHistory: 'createdAt',
  CalEvents: 'date',
  CalEventsNutrition: 'date',
}
