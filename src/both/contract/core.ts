import { z } from 'zod'
import {
  unknownValue,
  done,
  id,
  idOf,
  limited,
  list,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'
import { landingShape } from './landing'

export const ROLES = ['client', 'professional', 'collaborator'] as const
export type Role = (typeof ROLES)[number]

export const language = z.enum(['es', 'en'])
export type Language = Shape<typeof language>

/** A user account, with the fields that this user can read. */
export const userShape = z.looseObject({
  _id: idOf('Users'),
  email: z.string(),
  roles: z.array(z.enum(ROLES)),
  profile: z.looseObject({ language: language.optional() }).optional(),
  /**
   * Whether the email address is unconfirmed. Until the user opens a mailed link, no other mails are sent to this
   * address.
   */
  unconfirmed: z.boolean().optional(),
  /**
   * Whether a stranger may have created the account with this email address. Removed when the user confirms the
   * address.
   */
  byVisitor: z.boolean().optional(),
  /**
   * Whether another unconfirmed account already had this email address when a team invited the user. The other account
   * keeps the address until the invited user opens the mailed link.
   */
  behind: z.boolean().optional(),
  /** A new email address. It replaces `email` when the link that was sent to the new address is opened. */
  newEmail: z.string().optional(),
  newEmailAt: moment.optional(),
  /** The id of the phone that gets the user's notifications. */
  playerId: z.string().nullish(),
})
export type User = Shape<typeof userShape>

const flag = z.boolean().optional()
const word = z.string().optional()
const typedNumber = z.union([z.string(), z.number()]).optional()

const preferences = z.looseObject({
  settings: z.looseObject({ language: language.optional() }).optional(),
  chat: z
    .looseObject({
      /** Whether comments on the results of tasks are also sent as chat messages. */
      calEventFeedBackMsg: flag,
      /** The first message to new clients. */
      welcomeMsg: word,
      /** "no": the owner only chats with clients who have no collaborator. See `mayWriteTo`. */
      withAll: word,
      /**
       * How many messages a client may send in a month (`limitNumChat`). The limit only applies if `limitChat` is the
       * text "true".
       */
      preferencesLimitChat: z
        .looseObject({ limitChat: z.union([z.string(), z.boolean()]).optional(), limitNumChat: typedNumber })
        .optional(),
    })
    .optional(),
  /** How many days ahead clients see their planned tasks. 0: all of them. */
  programVisibleDays: z.number().optional(),
  /** Whether to hide tasks on the clients' calendars that are older than 30 days and not done. */
  archiveCalEvent: flag,
  /** Whether clients get a mail when something is planned for them. */
  notifyCalEvent: flag,
  /** Whether clients get a mail before their plan is renewed. */
  notifyRenewal: flag,
  /** The permissions of the collaborators, by the name of the permission. */
  colab: z.record(z.string(), z.unknown()).optional(),
  payments: z.looseObject({ currency: word, modifyTax: flag }).optional(),
  /** The addresses of the business's own legal pages, and its own domain. */
  terms: z
    .looseObject({
      terms: word,
      privacy_policy: word,
      app_saas: z.unknown().optional(),
      customDomain: word,
    })
    .optional(),
  /**
   * The questions for new clients. New clients are also asked for body measurements, unless `askMetricsDefault` is
   * false.
   */
  signUpQuestions: z
    .looseObject({
      askWeight: flag,
      askHeight: flag,
      askObjective: flag,
      askMetricsDefault: flag,
      objective1: word,
      objective2: word,
      objective3: word,
      desc1: word,
      desc2: word,
      desc3: word,
    })
    .optional(),
  library: z
    .looseObject({
      /** Whether lists also show the items that the platform shares with all teams. */
      senvaraContent: flag,
      btnViewSessionExternal: flag,
    })
    .optional(),
  /** Whether clients may print workouts and nutrition plans. */
  print: z.looseObject({ workout: flag, nutriPlan: flag }).optional(),
  /** The mode of new workouts: "standard" or "simple". */
  workout: z.looseObject({ modeDefault: word }).optional(),
})

const bookingPreferences = z.looseObject({
  /** How often the trainer wants to publish free hours: "week" or "day". Only shown as a reminder. */
  bookSince: word,
  limitTimeToSchedule: flag,
  minutesLimitSchedule: typedNumber,
  limitTimeToCancel: flag,
  minutesLimitCancel: typedNumber,
  seeLimitForBook: flag,
  /**
   * "all": clients see who takes part in a session. "count": clients only see the number of participants. "none":
   * clients see neither.
   */
  seeSessionAttendees: word,
  /** Whether clients who have a place get a mail shortly before the session begins. */
  startSessionNotify: flag,
})

/**
 * What a collaborator earns, and has to plan, for each payment of a client. The report about the collaborators uses
 * these values. Numbers are as typed.
 */
export const reportValues = z.object({
  colabFirstPrice: text(20).optional(),
  colabPrice: text(20).optional(),
  numTask: text(20).optional(),
  numNutriPlan: text(20).optional(),
})
export type ReportValues = Shape<typeof reportValues>

/** A type of body measurement that the business has added for its clients. */
export const ownMetric = z.object({ id, name: text(100), unit: text(20), date: moment })
/** `forAll`: all clients have this measurement, and new clients get it, too. */
const storedMetric = ownMetric.extend({ forAll: z.boolean().optional() })
export type OwnMetric = Shape<typeof ownMetric>

/** The advertising campaign that led a new user to the sign-up page. */
export const campaign = z.looseObject({
  utm_source: word,
  utm_medium: word,
  utm_campaign: word,
  utm_content: word,
})

/** The id of a picture. Some documents contain null if there is none. */
const picture = z
  .string()
  .nullish()
  .transform(id => id ?? undefined)
  .optional()

/** The owner of a business, or a collaborator in a team. */
export const professionalShape = z.looseObject({
  _id: idOf('Professionals'),
  userId: z.string().optional(),
  personalData: z
    .looseObject({
      name: z.string().optional(),
      surname: z.string().optional(),
      business: z.string().optional(),
      email: z.string().optional(),
      phone: z.string().optional(),
      dialCode: z.string().optional(),
      countryCode: z.string().optional(),
      /** As YYYY-MM-DD. */
      birthdate: z.string().optional(),
      businessType: z.string().optional(),
      subdomain: z.string().optional(),
      domain: z.string().optional(),
      colorBackground: z.string().optional(),
      colorText: z.string().optional(),
      headerDegraded: z.boolean().optional(),
      images: z.looseObject({ logoId: picture, profileId: picture }).optional(),
      linkToStores: z.looseObject({ android: z.string().optional(), ios: z.string().optional() }).optional(),
      fbPixel: z.string().optional(),
      adsPixel: z.string().optional(),
      /** The account at the email marketing service. Its key is never sent to pages. */
      activeCampaign: z.looseObject({ URL: word }).optional(),
      /** The email address that clients see. */
      alternativeEmail: z.string().optional(),
      description: z.string().optional(),
      /** "presential", "hybrid" or "remote". */
      mode: z.string().optional(),
      referralCode: z.string().optional(),
      businessNumber: z.union([z.string(), z.number()]).optional(),
    })
    .optional(),
  preferences: preferences.optional(),
  bookingPreferences: bookingPreferences.optional(),
  /** `collReport` contains the values for the report about the collaborators, by the id of the plan. */
  configurations: z.looseObject({ collReport: z.record(z.string(), reportValues).optional() }).optional(),
  /** The measurements that `updateCustomMetricForAllClients` adds to the clients. */
  customMetrics: z.array(storedMetric).optional(),
  /** The content of the business's public page. */
  landingInfo: landingShape.partial().optional(),
  subscriptionData: z
    .looseObject({
      teamProfessional: z.string().optional(),
      /** Whether the collaborator has left the team. */
      archived: z.boolean().optional(),
      status: z.string().optional(),
      compliance: z
        .looseObject({
          day: z.number().optional(),
          week: z.number().optional(),
          month: z.number().optional(),
        })
        .optional(),
      lastActivity: moment.optional(),
      numberOfClients: z.union([z.string(), z.number()]).optional(),
      promoCode: z.string().optional(),
      utmSources: campaign.optional(),
    })
    .optional(),
  /** `chat`: whether the menu entry of the chat has a mark for unread messages. */
  notifications: z.looseObject({ chat: z.boolean().optional(), tasks: z.boolean().optional() }).optional(),
  /** The account at the video meeting service. Its tokens are never sent to pages. */
  zoomData: z
    .looseObject({ hasRefreshToken: z.boolean().optional(), personalMeetingURL: z.string().optional() })
    .optional(),
  /** "sessions": the tab bar of the clients shows the sessions instead of the nutrition. */
  appFooterType: z.string().optional(),
  paymentsData: z
    .looseObject({
      stripe_user_id: z.string().optional(),
      /** -1 or undefined: no limit. */
      maxActiveClients: z.number().optional(),
      /** The tax rates of the payment account. The first one is the default. */
      stripeTax: z
        .array(z.looseObject({ name: z.string(), percentage: z.number(), stripe_taxRate: z.string() }))
        .optional(),
    })
    .optional(),
  /** The courses that were bought, and the `url` of each completed lesson. */
  academyData: z
    .looseObject({
      academyCourses: z.array(z.looseObject({ id })).optional(),
      videoCourseCompleted: z.array(z.string()).optional(),
    })
    .optional(),
  /** Whether the professional has joined the platform's club for professionals. */
  traloClub: z.looseObject({ active: flag }).optional(),
  exerciseTags: z.array(z.string()).optional(),
  /** The names of all tags that clients of the business have. */
  clientTags: z.array(z.string()).optional(),
  /** The invitation with which a collaborator has joined the team. */
  guestId: z.string().optional(),
  /** How many clients this team member looks after. Sent only with the list of the team. */
  calculatedClients: z
    .looseObject({ activeClientsPay: z.number(), activeClientsGuest: z.number() })
    .optional(),
  consents: z.looseObject({ updateDate: moment.optional() }).optional(),
  registerInfo: z
    .looseObject({
      registerStage: z.union([z.number(), z.string()]).nullish(),
      registerType: z.string().optional(),
    })
    .optional(),
  createdAt: moment.optional(),
})
export type Professional = Shape<typeof professionalShape>

/** The purpose of an uploaded file. */
const fileKind = z.enum([
  'logo',
  'profilePhoto',
  'groupProfilePhoto',
  'landingPhoto',
  'exercisePhoto',
  'recipePhoto',
  'liveSession',
  'bodyPhoto',
  'resultWorkoutPhoto',
  'chatImage',
  'imageCommunity',
  'document',
  'massiveVoiceChat',
])
const relatedId = text(64).nullish()
/** The data that the page sends together with a file. */
export const sentMeta = z.object({
  type: fileKind.optional(),
  createdAt: moment.optional(),
  professionalId: relatedId,
  team: relatedId,
  clientId: relatedId,
  groupId: relatedId,
  conversation: relatedId,
  from: relatedId,
  to: relatedId,
  /** The length of a voice recording, such as 00:07. */
  duration: text(20).optional(),
})
export type SentMeta = Shape<typeof sentMeta>

/** A stored file, without its content. */
export const fileShape = z.looseObject({
  _id: id,
  name: z.string(),
  size: z.number(),
  type: z.string(),
  extension: z.string(),
  extensionWithDot: z.string(),
  /** The user who uploaded the file. Missing if an invited person uploaded the file before signing up. */
  userId: z.string().optional(),
  meta: z.looseObject({ type: z.string().optional(), createdAt: moment.optional() }),
  versions: z.record(z.string(), z.looseObject({ extension: z.string() })),
  _downloadRoute: z.string(),
  _collectionName: z.string(),
})
export type FileDocument = Shape<typeof fileShape>

const signedIn = z.object({ userId: id, token: z.string() })

export const methods = {
  /** Signs a user in. Arguments: email address and password. Returns a token for `resumeSignIn`. */
  signIn: method(limited('signIns', 'anyone'), [text(320), text(1000)], signedIn),
  /** Signs a user in with the token of an earlier sign-in. The token is valid until it is revoked. */
  resumeSignIn: method(limited('pageLoads', 'anyone'), [text(200)], signedIn),
  /** Signs the user out. Revokes the given token or, without an argument, the token of this connection. */
  signOut: method(limited('pageLoads', 'anyone'), [text(200).optional()], done),
  /** Returns which of the given calls the server has already run. Calls are identified by their ids. */
  takenCalls: method('signedIn', [list(id, 100)], z.array(id)),

  addPlayerId: method('signedIn', [z.object({ playerId: text(200).nullable() })], done),
  registerActivityInApp: method('signedIn', [text(64), text(1000), text(100), text(100), z.number()], done),
  allCollaborators: method(
    'team',
    [z.union([z.object({ userId: idOf('Users') }), z.object({ profId: idOf('Professionals') })])],
    z.array(professionalShape),
  ),
  /** Returns the ids of collaborators who have left the caller's team. Their items still belong to the team. */
  formerCollaborators: method('team', [], z.array(id)),
  findTeamProf: method('team', [idOf('Professionals')], professionalShape.optional()),
  /** Returns the language for texts that are sent to a client. */
  languageOfClient: method('signedIn', [idOf('Clients')], language),
  /**
   * Mails the print version of a page to a client. Arguments: the client, the sender, the page as HTML, the subject.
   */
  sendPrint: method(
    limited('sentMails', ['client', 'team']),
    [z.object({ _id: idOf('Clients') }), unknownValue(1_000_000), text(1_000_000), text(500)],
    done,
  ),
}

export const publications = {
  /** The signed-in user's own account. */
  ownUser: publication(limited('pageLoads', 'anyone'), [], ['Users']),
  professionalProfile: publication(limited('pageLoads', 'anyone'), [], ['Professionals']),
  /** For collaborators: the owner of their team, with the permissions of the collaborators. */
  teamProfessional: publication(limited('pageLoads', 'anyone'), [], ['Professionals']),
  clientProfileByID: publication('signedIn', [idOf('Clients').optional()], ['Clients']),
  clientProfileByUserIdBasic: publication('signedIn', [idOf('Users').optional()], ['Clients']),
  clientProfileByUserIdNutri: publication('signedIn', [idOf('Users').optional()], ['Clients']),
  allClientsStatic: publication('team', [], ['Clients']),
  singleProfessionalForClient: publication('client', [], ['Professionals']),
  conversationWithClient: publication('signedIn', [idOf('Clients').optional()], ['Conversations']),
  exposedProfessionalBySubdomain: publication(
    limited('pageLoads', 'anyone'),
    [text(100).optional()],
    ['Professionals'],
  ),
  profesionalExposedLanding: publication(
    limited('pageLoads', 'anyone'),
    [text(100).optional()],
    ['Professionals'],
  ),
  profLogoBySubdomain: publication(limited('pageLoads', 'anyone'), [text(100).optional()], ['Images']),
  defaultLogo: publication(limited('pageLoads', 'anyone'), [], ['Images']),
  profLogo: publication(limited('pageLoads', 'anyone'), [], ['Images']),
}
