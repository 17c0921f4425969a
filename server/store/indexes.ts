import type { TableName } from './serverTables'

const LIBRARY = ['team', 'public'] as const
/** Who has uploaded a file, and whom it is about. */
const FILES = ['userId', 'meta.clientId', 'meta.from', 'meta.to'] as const

/** The voice notes of messages that a program sends. */
export const NOTES_IN_PROGRAMS = 'program.weeks.weekDays.dayTasks.content.id'

export const PHOTOS_OF_LANDING_PAGE = [1, 2, 3, 4, 5, 6, 7, 8].map(
  at => `landingInfo.transformations.transformation${at}`,
)

/**
 * What is written there is nothing that anybody looks for as a whole, and would fill the memory: only the names of files
 * are kept, which are single long words.
 */
export const isKept = (path: string, value: unknown) =>
  !/(^|\.)content$/.test(path) || /^\w{17,}(\.\w+)?$/.test(String(value))

/**
 * The fields by which the documents of a collection are looked up: one value, or one of several (`$in`), finds
 * them without a look at all the others. Whoever looks for documents in a new way adds the path here.
 */
export const indexes: { readonly [Name in TableName]?: readonly string[] } = {
  Activity: ['userId'],
  ActivityHistory: ['professionalId'],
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
  LiveSessions: ['owner', 'participants', 'participantsLog.clientId', 'clientsQueue', 'image'],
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
  Users: ['email'],
  VideoSessions: LIBRARY,
  VoiceNotes: FILES,
  VoucherRenewals: ['clientId', 'team'],
  WaitingMails: ['to'],
  Workouts: LIBRARY,
}

/** By far the most of a document: whoever asks for nothing of it, such as a list, is spared the reading. */
export const bodies: { readonly [Name in TableName]?: readonly string[] } = {
  NutritionPlans: ['meals'],
  Programs: ['program'],
  ProgramsNutrition: ['program', 'plans'],
  Workouts: ['exercises'],
}

/** Where a date tells whether a document is worth reading: whoever looks for a month is spared all the others. */
export const dates: { readonly [Name in TableName]?: string } = {
  ActivityHistory: 'createdAt',
  CalEvents: 'date',
  CalEventsNutrition: 'date',
}
