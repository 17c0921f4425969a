import { z } from 'zod'
import { ORDERS, STATUS_FILTERS } from '../clientFilters'
import { campaign, language } from './core'
import {
  added,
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

/** A form that was sent to a client: a copy, which the client answers. */
const clientForm = z.looseObject({
  /** "private" when the professional filled it in. */
  id: z.string().optional(),
  name: z.string().optional(),
  questions: z.array(answeredQuestion).optional(),
  formCompleted: z.boolean().optional(),
  /** While the form waits for its answers, the day on which it was sent. */
  formCompletedDate: moment.optional(),
  /** The form of the library that it is a copy of, when a day of the calendar asks for it. */
  formId: z.string().optional(),
})
export type ClientForm = Shape<typeof clientForm>

const purchasedAddon = z.looseObject({
  _id: idOf('Addons').optional(),
  name: z.string(),
  description: z.string().optional(),
  price: z.number(),
  /** What was paid, when a coupon applied. */
  newPrice: z.number().optional(),
  coupon: z.looseObject({ id: z.string() }).optional(),
  currency: z.string(),
  createdAt: moment,
  /** As on the invoice. */
  day: day.optional(),
})
export type PurchasedAddon = Shape<typeof purchasedAddon>

/** A program on a client's calendar. */
const programOfClient = z.looseObject({
  idProgram: z.string(),
  /** Of this assignment: the same program can be given more than once. */
  idClientProgram: z.string(),
  /** The program's own, so that it is known when the program is gone. */
  name: z.string(),
  weeksCounter: z.number(),
  startDay: day.optional(),
  startDate: moment,
  /** The day after the last one. */
  endDay: day.optional(),
  endDate: moment,
  /** When it was taken off before its end: no later version brings anything from then on. */
  takenFrom: moment.optional(),
  /** Taken off with the group from which it came, whose members get it back when they return. */
  leftGroup: z.boolean().optional(),
  /** By whose clocks its days begin, wherever the client is later on. */
  timeZone: z.string(),
  removed: z.boolean(),
})
export type ProgramOfClient = Shape<typeof programOfClient>

export const clientShape = z.looseObject({
  _id: idOf('Clients'),
  userId: z.string().optional(),
  /** Told to the team, not stored: nobody has shown yet that the address is real. */
  isUnconfirmed: z.boolean().optional(),
  /** Told likewise: the owner may write another address, since nobody has come in by this one or can any more. */
  mayGetEmail: z.boolean().optional(),
  /** Told likewise: another account has the address, and this one needs another. */
  hasLostEmail: z.boolean().optional(),
  /** Has signed up, and neither confirmed the address nor paid anything: may be anybody. */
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
    /** "si" or "no" to each of the seven questions. */
    parQ: z.array(z.string()).optional(),
    initialForm: z.array(answeredQuestion).optional(),
    initialFormCompleted: z.boolean().optional(),
    initialFormCompletedDate: moment.optional(),
    forms: z.array(clientForm).optional(),
    /** An example that counts of clients leave out. */
    demo: z.boolean().optional(),
  }),
  imgId: z.string().optional(),
  /** The documents of the library that were given to this client alone. */
  documents: z.array(z.string()).optional(),
  evolution: evolutionShape.optional(),
  /** Only with `noTasksOfClients`. */
  noTasks: z.array(z.string()).optional(),
  programs: z.array(programOfClient).optional(),
  nutrition: z
    .looseObject({
      /** Copies of the plans that were given to the client. */
      plan: z.array(clientPlanShape).optional(),
      /** Only with `mealsOfClient`. */
      meals: mealsByPlan.optional(),
    })
    .optional(),
  subscriptionData: z.looseObject({
    professionalId: z.string(),
    collaboratorId: z.array(z.string()).optional(),
    status: z.enum(CLIENT_STATUSES).optional(),
    stripeCustomer: z.string().optional(),
    mode: z.string().optional(),
    archived: z.boolean().optional(),
    /** Since then, or when the team has planned it. */
    archivedAt: moment.optional(),
    /** Until then at least, as automations have settled it: for the team alone. */
    activeUntil: moment.optional(),
    /** When the present plan began. */
    planActiveDate: moment.optional(),
    utmSources: campaign.optional(),
    current_period_end: moment.optional(),
    /** Of a renewal that the bank has refused, by the client's own days. */
    lastDayToPay: z.string().optional(),
    cancel_at_period_end: z.boolean().optional(),
    canceled_at: moment.optional(),
    /** Since then nothing is paid any more. */
    ended_at: moment.nullish(),
    /** The word for who has cancelled, in that person's language. */
    canceledBy: z.string().optional(),
    stripeSubscription: z.string().optional(),
    compliance: z
      .looseObject({
        week: z.number().optional(),
        month: z.number().optional(),
        lastCalEventCompleted: moment.optional(),
      })
      .optional(),
    /** The team has settled by hand who looks after the client. */
    isAssigned: z.boolean().optional(),
    /** Without access to the app until the invitation is taken up. */
    pendingInvitation: z.boolean().optional(),
    waitingForOfferedPlan: z.boolean().optional(),
    offeredPlans: z.array(z.looseObject({ plan: z.string() })).optional(),
    /** Without a plan "Invitado", and "Añadido" until a client whom the professional added has signed up. */
    plan_name: z.string().optional(),
    plan_id: z.string().optional(),
    /** The plans whose trial, and those whose first payment, do not come again. */
    triedPlans: z.array(z.string()).optional(),
    paidPlans: z.array(z.string()).optional(),
    /** As it was sold. */
    plan_description: z.string().optional(),
    plan_price: z.union([z.number(), z.string()]).optional(),
    plan_currency: z.string().optional(),
    /** Months between two payments, as typed. */
    plan_frecuency: z.union([z.number(), z.string()]).optional(),
    /** What the first payment costs, where that is more. */
    plan_extra: z.union([z.number(), z.string()]).optional(),
    start_date: moment.optional(),
    /** With which the plan was bought. */
    coupon: couponShape.optional(),
    /** False until the professional begins with what the client pays for. */
    planActive: z.boolean().optional(),
    /** The client's own chat limits, in place of the team's. */
    configChat: z.looseObject({ numLimitChat: z.number(), msgPendingSend: z.number() }).optional(),
    sessionVouchers: z.array(sessionVoucher).optional(),
    /** What the next payment brings, where it is for another plan than those that are there. */
    nextPacks: z.array(sessionVoucher).optional(),
    purchasedAddons: z.array(purchasedAddon).optional(),
    privateAddonsOffered: z.array(z.looseObject({ addon: z.string() })).optional(),
    /** Something was bought that the professional has not acknowledged yet. */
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
/** Tag names, or with `tagsNames` unset the ids of tags. */
const tags = list(text(200), 200).nullish()
const andOr = z.enum(['and', 'or']).nullish()

export const clientFilter = z.object({
  /** Assigned to somebody (true), to nobody (false), archived (null), or all that are not archived. */
  asignated: z.boolean().nullable().optional(),
  /** Only those who stand apart, or none of them. */
  apart: z.boolean().optional(),
  tagsNames: z.boolean().optional(),
  orderBy: z.enum(ORDERS).optional(),
  order: z.union([z.literal(1), z.literal(-1)]).optional(),
  status: list(z.enum(STATUS_FILTERS), 20).optional(),
  /** Who looks after the clients. */
  professional: idOf('Professionals').optional(),
  /** Leaves out the invented clients to try things with. */
  examples: z.literal(false).optional(),
})
export type ClientFilter = Shape<typeof clientFilter>

/** Whom something is for: some clients, all but some (all, when the list is empty), or those with tags. */
export const audience = z.union([
  z.object({ clients: z.array(idOf('Clients')).max(20_000) }),
  z.object({ allBut: z.array(idOf('Clients')).max(20_000) }),
  z.object({ tags: z.array(text(200)).max(1000), andOr: z.enum(['and', 'or']) }),
])
export type Audience = Shape<typeof audience>

/** Every client that the list would show, to its very end, but for the excluded ones. */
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
  /** The subscription, the account that it was sold on, and a word for who cancels, which the server knows by itself. */
  stripeCancelSubscription: method(
    ['client', 'accessPlanAndProducts'],
    [keyOf('Clients', 'subscriptionData.stripeSubscription', 100), text(100).nullish(), text(100)],
    done,
  ),
  /** Everybody whom a bulk action for all would be for now. */
  findClientIds: method('team', [findFilters], z.array(z.string())),
  /**
   * With `_allClients`, the filters find the clients, and the list tells to whom they were narrowed when announced. Gives how
   * many were reached: somebody may have left meanwhile.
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
  /** Gives how many were reached, too. */
  assignClientToCollaborator: method(
    'owner',
    [
      z.object({
        _collaborator: idOf('Professionals'),
        /** Who looks after them no longer. Older pages only say whether somebody goes. */
        _replaces: z.union([z.boolean(), list(idOf('Professionals'), 100)]).optional(),
        _clients: list(idOf('Clients'), MOST_CLIENTS),
        _profId: idOf('Professionals'),
        _allClients: z.boolean(),
        /** Older pages name those who are ticked without any. */
        _findFilters: added(findFilters),
      }),
    ],
    z.number(),
  ),
  /** The newest version of the phone app. */
  checkVersion: method(limited('opening', 'anyone'), [], z.string()),
}

export const publications = {
  /** One page of the clients that match, in the wanted order, and how many match altogether. */
  clientsAssigned: publication(
    'team',
    [z.number().int().positive().nullish(), search, tags, andOr, clientFilter.nullish()],
    ['Clients'],
    ['clientsAllCount'],
  ),
  /** How many clients and invitations there are at all, and how many clients wait for somebody, are archived, and are looked after by the caller. */
  clientCounts: publication('team', [], [], ['everyone', 'pending', 'apart', 'archived', 'own']),
  allGuests: publication('team', [z.enum(['client', 'collaborator'])], ['Guests']),
}
