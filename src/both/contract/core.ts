import { z } from 'zod'
import {
  anything,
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

/** The account behind a sign-in, as its owner sees it. */
export const userShape = z.looseObject({
  _id: idOf('Users'),
  email: z.string(),
  roles: z.array(z.enum(ROLES)),
  profile: z.looseObject({ language: language.optional() }).optional(),
  /** Nobody has opened a link that was sent there: until then nothing else is. */
  unconfirmed: z.boolean().optional(),
  /** Opened by somebody who was not signed in, and until then may be anybody. */
  byVisitor: z.boolean().optional(),
  /** Somebody was invited to an address that nobody had confirmed: until they come, it opens the account that had it. */
  behind: z.boolean().optional(),
  /** Takes the place of the address once a link that was sent there is opened. */
  newEmail: z.string().optional(),
  newEmailAt: moment.optional(),
  /** The phone that notifications go to. */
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
      /** A client's comments on a task also go to the trainers as messages. */
      calEventFeedBackMsg: flag,
      /** Greets new clients. */
      welcomeMsg: word,
      /** "yes" lets collaborators write to clients whom they do not look after. */
      withAll: word,
      /** How many messages a client may send in a month; on only with the text "true". */
      preferencesLimitChat: z
        .looseObject({ limitChat: z.union([z.string(), z.boolean()]).optional(), limitNumChat: typedNumber })
        .optional(),
    })
    .optional(),
  /** How many days ahead clients see of what is planned for them; 0 for all. */
  programVisibleDays: z.number().optional(),
  /** What was not done a month ago leaves the clients' calendars. */
  archiveCalEvent: flag,
  /** Clients get a mail when something is planned for them. */
  notifyCalEvent: flag,
  /** Clients get a mail before their plan is renewed. */
  notifyRenewal: flag,
  /** What the collaborators may do, by the name of the permission. */
  colab: z.record(z.string(), z.unknown()).optional(),
  payments: z.looseObject({ currency: word, modifyTax: flag }).optional(),
  /** The business's own legal pages and its own domain. */
  terms: z
    .looseObject({
      terms: word,
      privacy_policy: word,
      app_saas: z.unknown().optional(),
      customDomain: word,
    })
    .optional(),
  /** What new clients are asked; without `askMetricsDefault` body measures are asked, too. */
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
      /** Whether the platform's shared items are listed. */
      senvaraContent: flag,
      btnViewSessionExternal: flag,
    })
    .optional(),
  /** What clients may print. */
  print: z.looseObject({ workout: flag, nutriPlan: flag }).optional(),
  /** How new workouts begin: "standard" or "simple". */
  workout: z.looseObject({ modeDefault: word }).optional(),
})

const bookingPreferences = z.looseObject({
  /** "week" or "day". */
  bookSince: word,
  limitTimeToSchedule: flag,
  minutesLimitSchedule: typedNumber,
  limitTimeToCancel: flag,
  minutesLimitCancel: typedNumber,
  seeLimitForBook: flag,
  /** "all" shows who takes part, "none" not even how many. */
  seeSessionAttendees: word,
  /** Whoever has a place gets a mail when the session begins. */
  startSessionNotify: flag,
})

/** What a plan counts for in the report of the collaborators, as typed. */
export const reportValues = z.object({
  colabFirstPrice: text(20).optional(),
  colabPrice: text(20).optional(),
  numTask: text(20).optional(),
  numNutriPlan: text(20).optional(),
})
export type ReportValues = Shape<typeof reportValues>

/** A measure that all clients of a business are to follow. */
export const ownMetric = z.object({ id, name: text(100), unit: text(20), date: moment })
/** For all clients, those who come later included. */
const storedMetric = ownMetric.extend({ forAll: z.boolean().optional() })
export type OwnMetric = Shape<typeof ownMetric>

/** A professional or a collaborator. */
/** The campaign that has led somebody to the sign-up. */
export const campaign = z.looseObject({
  utm_source: word,
  utm_medium: word,
  utm_campaign: word,
  utm_content: word,
})

/** Without one, some hold null. */
const picture = z
  .string()
  .nullish()
  .transform(id => id ?? undefined)
  .optional()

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
      /** What kind of business it is. */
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
      /** The account at the service for e-mail marketing; its key never leaves the server. */
      activeCampaign: z.looseObject({ URL: word }).optional(),
      /** The address that clients see. */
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
  /** By the ids of the plans. */
  configurations: z.looseObject({ collReport: z.record(z.string(), reportValues).optional() }).optional(),
  /** The measures that `updateCustomMetricForAllClients` brings to the clients. */
  customMetrics: z.array(storedMetric).optional(),
  /** The public page, as its editor stores it. */
  landingInfo: landingShape.partial().optional(),
  subscriptionData: z
    .looseObject({
      teamProfessional: z.string().optional(),
      /** Of a collaborator who has left. */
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
  notifications: z.looseObject({ chat: z.boolean().optional(), tasks: z.boolean().optional() }).optional(),
  /** The account at the meeting service; its tokens never leave the server. */
  zoomData: z
    .looseObject({ hasRefreshToken: z.boolean().optional(), personalMeetingURL: z.string().optional() })
    .optional(),
  /** "sessions" puts the sessions into the tab bar of the clients, in the place of the nutrition. */
  appFooterType: z.string().optional(),
  paymentsData: z
    .looseObject({
      stripe_user_id: z.string().optional(),
      /** -1 stands for no limit, as nothing does. */
      maxActiveClients: z.number().optional(),
      /** The rates on the payment account, the usual one first. */
      stripeTax: z
        .array(z.looseObject({ name: z.string(), percentage: z.number(), stripe_taxRate: z.string() }))
        .optional(),
    })
    .optional(),
  /** The courses that were bought, and the lessons that were completed, by their `url`. */
  academyData: z
    .looseObject({
      academyCourses: z.array(z.looseObject({ id })).optional(),
      videoCourseCompleted: z.array(z.string()).optional(),
    })
    .optional(),
  /** Whether they have joined the club. */
  traloClub: z.looseObject({ active: flag }).optional(),
  exerciseTags: z.array(z.string()).optional(),
  /** The tags that the clients carry. */
  clientTags: z.array(z.string()).optional(),
  /** The invitation by which a collaborator has come. */
  guestId: z.string().optional(),
  /** In the list of the team: whom each member looks after. */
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

/** Pictures first; each kind is uploaded at one place of the page. */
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
const about = text(64).nullish()
/** What is told with a file that somebody sends. */
export const sentMeta = z.object({
  type: fileKind.optional(),
  createdAt: moment.optional(),
  professionalId: about,
  team: about,
  clientId: about,
  groupId: about,
  conversation: about,
  from: about,
  to: about,
  /** Of a recording, as 00:07. */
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
  /** Whoever uploaded it; an invited person has no account yet. */
  userId: z.string().optional(),
  meta: z.looseObject({ type: z.string().optional(), createdAt: moment.optional() }),
  versions: z.record(z.string(), z.looseObject({ extension: z.string() })),
  _downloadRoute: z.string(),
  _collectionName: z.string(),
})
export type FileDocument = Shape<typeof fileShape>

const signedIn = z.object({ userId: id, token: z.string() })

export const methods = {
  /** Signs this connection in; the token resumes the sign-in later, until it is revoked. */
  signIn: method(limited('entering', 'anyone'), [text(320), text(1000)], signedIn),
  resumeSignIn: method(limited('opening', 'anyone'), [text(200)], signedIn),
  /** Revokes the token: that of this connection, or another one that was left without a line. */
  signOut: method(limited('opening', 'anyone'), [text(200).optional()], done),
  /** Which of these calls of the same person were carried out, by the ids under which they were sent. */
  takenCalls: method('signedIn', [list(id, 100)], z.array(id)),

  addPlayerId: method('signedIn', [z.object({ playerId: text(200).nullable() })], done),
  registerActivityInApp: method('signedIn', [text(64), text(1000), text(100), text(100), z.number()], done),
  allCollaborators: method(
    'team',
    [z.union([z.object({ userId: idOf('Users') }), z.object({ profId: idOf('Professionals') })])],
    z.array(professionalShape),
  ),
  /** The ids of those who have left my team: what they made is still the team's. */
  formerCollaborators: method('team', [], z.array(id)),
  findTeamProf: method('team', [idOf('Professionals')], professionalShape.optional()),
  /** In which language a client is written to. */
  languageOfClient: method('signedIn', [idOf('Clients')], language),
  /** Mails a printed page to a client: the client, whoever sends it, the page, the subject. */
  sendPrint: method(
    limited('mailing', ['client', 'team']),
    [z.object({ _id: idOf('Clients') }), anything(1_000_000), text(1_000_000), text(500)],
    done,
  ),
}

export const publications = {
  /** The signed-in user's own account. */
  ownUser: publication(limited('opening', 'anyone'), [], ['Users']),
  professionalProfile: publication(limited('opening', 'anyone'), [], ['Professionals']),
  /** To collaborators the owner of their team, with what they may do. */
  teamProfessional: publication(limited('opening', 'anyone'), [], ['Professionals']),
  clientProfileByID: publication('signedIn', [idOf('Clients').optional()], ['Clients']),
  clientProfileByUserIdBasic: publication('signedIn', [idOf('Users').optional()], ['Clients']),
  clientProfileByUserIdNutri: publication('signedIn', [idOf('Users').optional()], ['Clients']),
  allClientsStatic: publication('team', [], ['Clients']),
  singleProfessionalForClient: publication('client', [], ['Professionals']),
  conversationWithClient: publication('signedIn', [idOf('Clients').optional()], ['Conversations']),
  exposedProfessionalBySubdomain: publication(
    limited('opening', 'anyone'),
    [text(100).optional()],
    ['Professionals'],
  ),
  profesionalExposedLanding: publication(
    limited('opening', 'anyone'),
    [text(100).optional()],
    ['Professionals'],
  ),
  profLogoBySubdomain: publication(limited('opening', 'anyone'), [text(100).optional()], ['Images']),
  defaultLogo: publication(limited('opening', 'anyone'), [], ['Images']),
  profLogo: publication(limited('opening', 'anyone'), [], ['Images']),
}
