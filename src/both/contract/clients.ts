import { z } from 'zod'
import { ORDERS, STATUS_FILTERS } from '../clientFilters'
import { campaign, language } from './core'
import {
  addedLater,
  day,
  done,
  idOf,
  keyOf,
  limited,
  list,
  method,
  moment,
  MOST_CLIENTS,
  publication,
  text,
  type Shape,
} from './define'
import { evolutionShape } from './evolution'
import { clientPlanShape, mealsByPlan } from './nutritionPlans'
import { couponShape } from './products'
import { sessionVoucher } from './vouchers'

const CLIENT_STATUSES = [
  'active',
  'trialing',
  'activeGuest',
  'canceled',
  'incomplete',
  'incomplete_expired',
  'issue',
  'past_due',
] as const

const answeredQuestion = z.looseObject({ question: z.string(), answer: z.string().optional() })

/** A copy of a form that was sent to a client. The client answers this copy. */
const clientForm = z.looseObject({
  /** The id of this copy, or "private" if a professional has filled in the form. */
  id: z.string().optional(),
  name: z.string().optional(),
  questions: z.array(answeredQuestion).optional(),
  formCompleted: z.boolean().optional(),
  /** When the form was answered. For open forms: when the form was sent. */
  formCompletedDate: moment.optional(),
  /** The id of the form in the library. Only set if a task on the calendar asks for the form. */
  formId: z.string().optional(),
})
export type ClientForm = Shape<typeof clientForm>

const purchasedAddon = z.looseObject({
  _id: idOf('Addons').optional(),
  name: z.string(),
  description: z.string().optional(),
  price: z.number(),
  /** The price with the discount of a coupon. */
  newPrice: z.number().optional(),
  coupon: z.looseObject({ id: z.string() }).optional(),
  currency: z.string(),
  createdAt: moment,
  /** The day of the purchase, as the invoice shows it. */
  day: day.optional(),
  /** The id of the invoice. Missing in some old data. */
  invoice: z.string().optional(),
  /** Whether the whole price was refunded. */
  isPaidBack: z.boolean().optional(),
  /**
   * The programs that the client got with the purchase (`idClientProgram`). Missing if the add-on also archives the
   * client, and in older data.
   */
  programs: z.array(z.string()).optional(),
})
export type PurchasedAddon = Shape<typeof purchasedAddon>

/** A program on a client's calendar. */
const programOfClient = z.looseObject({
  idProgram: z.string(),
  /** Identifies the assignment of the program, because a client can have the same program more than once. */
  idClientProgram: z.string(),
  /** A copy of the program's name, which remains when the program is deleted. */
  name: z.string(),
  weeksCounter: z.number(),
  startDay: day.optional(),
  startDate: moment,
  /** The first day after the program. */
  endDay: day.optional(),
  endDate: moment,
  /**
   * If the program was ended early: the time from which its tasks were removed. Later changes of the program add no
   * tasks after this time.
   */
  takenFrom: moment.optional(),
  /**
   * Whether the program was removed because the client left a group. If the client returns to the group, the program is
   * added again.
   */
  leftGroup: z.boolean().optional(),
  /** The days of the program begin at midnight in this time zone, even if the client travels. */
  timeZone: z.string(),
  removed: z.boolean(),
})
export type ProgramOfClient = Shape<typeof programOfClient>

export const clientShape = z.looseObject({
  _id: idOf('Clients'),
  userId: z.string().optional(),
  /** Whether the client's email address is not confirmed yet. Not stored, only sent to the team. */
  isUnconfirmed: z.boolean().optional(),
  /** Whether the owner may change the client's email address. Not stored, only sent to the team. */
  mayGetEmail: z.boolean().optional(),
  /** Whether another account has taken the client's email address. Not stored, only sent to the team. */
  hasLostEmail: z.boolean().optional(),
  /**
   * Whether the client has signed up, but has neither confirmed the email address nor paid. Such clients are listed
   * separately, because they may be strangers.
   */
  isApart: z.boolean().optional(),
  tags: z.array(z.string()).optional(),
  personalData: z.looseObject({
    name: z.string(),
    surname: z.string().optional(),
    nickName: z.string().optional(),
    email: z.string().optional(),
    phone: z.string().optional(),
    gender: z.string().optional(),
    birthdate: moment.optional(),
    services: z.array(z.string()).optional(),
    notes: z.string().optional(),
    /** The answers to the seven questions about health: "si" or "no". */
    parQ: z.array(z.string()).optional(),
    initialForm: z.array(answeredQuestion).optional(),
    initialFormCompleted: z.boolean().optional(),
    initialFormCompletedDate: moment.optional(),
    forms: z.array(clientForm).optional(),
    /** Whether this is one of the example clients that every new trainer gets. */
    demo: z.boolean().optional(),
  }),
  imgId: z.string().optional(),
  /** The ids of the library documents that were given to this client individually. */
  documents: z.array(z.string()).optional(),
  evolution: evolutionShape.optional(),
  /** The services for which nothing is planned. Only sent by `noTasksOfClients`. */
  noTasks: z.array(z.string()).optional(),
  programs: z.array(programOfClient).optional(),
  nutrition: z
    .looseObject({
      /** The client's copies of nutrition plans. */
      plan: z.array(clientPlanShape).optional(),
      /** Only sent by `mealsOfClient`. */
      meals: mealsByPlan.optional(),
    })
    .optional(),
  subscriptionData: z.looseObject({
    professionalId: z.string(),
    collaboratorId: z.array(z.string()).optional(),
    /** The status of the subscription to a plan. `clientSubscription.ts` explains each status. */
    status: z.enum(CLIENT_STATUSES).optional(),
    stripeCustomer: z.string().optional(),
    mode: z.string().optional(),
    archived: z.boolean().optional(),
    /** When the client was archived, or will be. */
    archivedAt: moment.optional(),
    /** When an automation will archive the client, unless a paid plan is still running. Only sent to the team. */
    activeUntil: moment.optional(),
    /** When the present plan began. */
    planActiveDate: moment.optional(),
    utmSources: campaign.optional(),
    /**
     * The end of the current period. If the last payment was refused, the last time to pay: `endOfPaidPeriod` returns
     * only the end of a paid period.
     */
    current_period_end: moment.optional(),
    /** The last day on which the client can pay a failed renewal, in the client's time zone. */
    lastDayToPay: z.string().optional(),
    cancel_at_period_end: z.boolean().optional(),
    canceled_at: moment.optional(),
    /** When the payments ended. */
    ended_at: moment.nullish(),
    /** Who canceled the subscription: the word for "client" or "trainer" in the language of this person. */
    canceledBy: z.string().optional(),
    stripeSubscription: z.string().optional(),
    compliance: z
      .looseObject({
        week: z.number().optional(),
        month: z.number().optional(),
        lastCalEventCompleted: moment.optional(),
      })
      .optional(),
    /** Whether the client was assigned to a trainer by hand, not by an automation. */
    isAssigned: z.boolean().optional(),
    /** Whether the client still has to accept the invitation, and has no access to the app yet. */
    pendingInvitation: z.boolean().optional(),
    waitingForOfferedPlan: z.boolean().optional(),
    offeredPlans: z.array(z.looseObject({ plan: z.string() })).optional(),
    /**
     * The name of the plan. "Invitado": the client has no plan. "Añadido": a professional has added the client, who has
     * not signed up yet.
     */
    plan_name: z.string().optional(),
    plan_id: z.string().optional(),
    /** The ids of the plans whose trial the client has used. */
    triedPlans: z.array(z.string()).optional(),
    /** The ids of the plans whose first payment the client has made. */
    paidPlans: z.array(z.string()).optional(),
    /** The plan's description when it was sold. */
    plan_description: z.string().optional(),
    plan_price: z.union([z.number(), z.string()]).optional(),
    plan_currency: z.string().optional(),
    /** The months between two payments, as typed. */
    plan_frecuency: z.union([z.number(), z.string()]).optional(),
    /** The price of the first payment, if it is higher than the others. */
    plan_extra: z.union([z.number(), z.string()]).optional(),
    start_date: moment.optional(),
    /** The coupon with which the plan was bought. */
    coupon: couponShape.optional(),
    /** False until the professional starts the service for which the client pays. */
    planActive: z.boolean().optional(),
    /** The client's own chat limits, in place of the team's. */
    configChat: z
      .looseObject({
        numLimitChat: z.number(),
        msgPendingSend: z.number(),
        /** The plan or add-on with which the limit came. The client's next plan can end such a limit. */
        productId: z.string().optional(),
        /** The plan to which the client has changed, if it allows no more messages. Its first payment can end the limit. */
        endedBy: z.string().optional(),
      })
      .optional(),
    sessionVouchers: z.array(sessionVoucher).optional(),
    /** The vouchers that the client gets with the next payment. Only set before the first payment for a plan. */
    nextPacks: z.array(sessionVoucher).optional(),
    purchasedAddons: z.array(purchasedAddon).optional(),
    privateAddonsOffered: z.array(z.looseObject({ addon: z.string() })).optional(),
    /** Whether the client has bought something that the professional has not acknowledged yet. */
    unreadPurchases: z.boolean().optional(),
  }),
  settings: z.looseObject({ language: language.optional() }).optional(),
  notifications: z
    .looseObject({
      chat: z.boolean().optional(),
      task: z.boolean().optional(),
      groupUnreadMessages: z.array(z.string()).optional(),
    })
    .optional(),
  createdAt: moment.optional(),
})
export type Client = Shape<typeof clientShape>

const search = text(200).nullish()
/** The ids of tags or, if `tagsNames` is true, their names. */
const tags = list(text(200), 200).nullish()
const andOr = z.enum(['and', 'or']).nullish()

export const clientFilter = z.object({
  /**
   * true: clients who are assigned to a team member. false: unassigned clients. null: archived clients. undefined: all
   * clients except archived clients.
   */
  asignated: z.boolean().nullable().optional(),
  /** true: only clients with `isApart`. false: all others. */
  apart: z.boolean().optional(),
  tagsNames: z.boolean().optional(),
  orderBy: z.enum(ORDERS).optional(),
  order: z.union([z.literal(1), z.literal(-1)]).optional(),
  status: list(z.enum(STATUS_FILTERS), 20).optional(),
  /** Only clients whom this team member looks after. */
  professional: idOf('Professionals').optional(),
  /** false: without example clients. */
  examples: z.literal(false).optional(),
})
export type ClientFilter = Shape<typeof clientFilter>

/** Selects clients by their ids, all clients except some, or clients by their tags. */
export const audience = z.union([
  z.object({ clients: z.array(idOf('Clients')).max(20_000) }),
  z.object({ allBut: z.array(idOf('Clients')).max(20_000) }),
  z.object({ tags: z.array(text(200)).max(1000), andOr: z.enum(['and', 'or']) }),
])
export type Audience = Shape<typeof audience>

/** The filters of a client list. They select all matching clients, not only the clients on the visible page. */
const findFilters = z.object({
  _excludedClients: list(idOf('Clients'), MOST_CLIENTS).nullish(),
  _searchClients: search,
  _filterTags: tags,
  _andOrTags: andOr,
  _filter: clientFilter.nullish(),
})
export type FindFilters = Shape<typeof findFilters>

const archivedClient = clientShape.pick({
  _id: true,
  imgId: true,
  personalData: true,
  subscriptionData: true,
})
export type ArchivedClient = Shape<typeof archivedClient>

export const methods = {
  getClientArchived: method('team', [], z.array(archivedClient)),
  archiveClient: method('editUserInfo', [z.object({ clientId: idOf('Clients') })], done),
  reactivateClient: method('editUserInfo', [idOf('Clients')], done),
  deleteClient: method('owner', [idOf('Clients')], done),
  /**
   * Cancels a subscription at the end of the paid period. A subscription that was never paid ends at once. With
   * `ifUnpaid`, the call is refused if the client has paid since. The server does not use the second and third argument.
   */
  stripeCancelSubscription: method(
    ['client', 'accessPlanAndProducts'],
    [
      keyOf('Clients', 'subscriptionData.stripeSubscription', 100),
      text(100).nullish(),
      text(100),
      z.literal('ifUnpaid').optional(),
    ],
    done,
  ),
  /**
   * Returns the ids of all clients that match the filters. Call this method before a bulk change, to show the user
   * which clients will change.
   */
  findClientIds: method('team', [findFilters], z.array(z.string())),
  /**
   * Adds tags to many clients, and returns the number of these clients. Without `_allClients`, these are the clients in
   * `_clientList`. With `_allClients`, these are the clients who match the filters. If `_clientList` is not empty, they
   * must also be in this list.
   */
  addMultiTagsClient: method(
    'editUserInfo',
    [
      z.object({
        _inputTags: list(text(100), 100),
        _clientList: list(idOf('Clients'), MOST_CLIENTS),
        overWriteTags: z.boolean(),
        _allClients: z.boolean(),
        forAutomation: z.boolean(),
        _findFilters: findFilters,
      }),
    ],
    z.number(),
  ),
  /** Assigns many clients to a team member. Selects the clients like `addMultiTagsClient`, and returns their number. */
  assignClientToCollaborator: method(
    'owner',
    [
      z.object({
        _collaborator: idOf('Professionals'),
        /** The team members whom `_collaborator` replaces. Pages of older versions send a boolean. */
        _replaces: z.union([z.boolean(), list(idOf('Professionals'), 100)]).optional(),
        _clients: list(idOf('Clients'), MOST_CLIENTS),
        _profId: idOf('Professionals'),
        _allClients: z.boolean(),
        /** Pages of older versions send no filters if the user has selected individual clients. */
        _findFilters: addedLater(findFilters),
      }),
    ],
    z.number(),
  ),
  /** Returns the newest version of the phone app. */
  checkVersion: method(limited('pageLoads', 'anyone'), [], z.string()),
}

export const publications = {
  /** The first clients that match the filters. `clientsAllCount` is the number of all matches. */
  clientsAssigned: publication(
    'team',
    [z.number().int().positive().nullish(), search, tags, andOr, clientFilter.nullish()],
    ['Clients'],
    ['clientsAllCount'],
  ),
  /**
   * Numbers of clients. `everyone`: all, including invited people. `pending`: assigned to nobody. `apart`: clients with
   * `isApart`. `own`: assigned to the caller.
   */
  clientCounts: publication('team', [], [], ['everyone', 'pending', 'apart', 'archived', 'own']),
  allGuests: publication('team', [z.enum(['client', 'collaborator'])], ['Guests']),
}
