/**
 * Lists the fields of users, professionals and clients that each kind of reader may read. Only fields that the contract
 * declares are ever sent. Other stored fields, such as tokens and keys, never leave the server.
 */
import { z } from 'zod'
import { clientShape } from '@/both/contract/clients'
import { professionalShape, userShape } from '@/both/contract/core'
import type { Caller } from './caller'
import { isPermitted } from './rights'

const contentOf = (schema: z.ZodType): z.ZodType => {
  if (schema instanceof z.ZodOptional || schema instanceof z.ZodNullable)
    return contentOf(schema.unwrap() as z.ZodType)
  return schema instanceof z.ZodArray ? contentOf(schema.element as z.ZodType) : schema
}

const pathsIn = (schema: z.ZodType, path: string[] = []): string[] => {
  const content = contentOf(schema)
  if (!(content instanceof z.ZodObject)) return [path.join('.')]
  return Object.entries(content.shape).flatMap(([key, field]) => pathsIn(field as z.ZodType, [...path, key]))
}

/** Returns the options with which `find` returns only these fields. */
export const selectFields = (paths: readonly string[]) => ({
  fields: Object.fromEntries(paths.map(path => [path, 1 as const])),
})

/** Selects all declared fields at and below the paths. Throws if the contract does not declare a path. */
const fieldsOf = (shape: z.ZodObject, paths: readonly string[] = Object.keys(shape.shape)) => {
  const declared = pathsIn(shape)
  const below = (path: string) => declared.filter(field => `${field}.`.startsWith(`${path}.`))
  const missing = paths.find(path => !below(path).length)
  if (missing) throw new Error(`The contract declares no ${missing}`)
  return selectFields(paths.flatMap(below))
}

/**
 * Returns the paths of fields: `{ personalData: 'name surname' }` stands for `personalData.name` and
 * `personalData.surname`. An empty name stands for the document itself.
 */
const list = (records: { readonly [record: string]: string }) =>
  Object.entries(records).flatMap(([record, fields]) =>
    fields.split(' ').map(field => (record ? `${record}.${field}` : field)),
  )

const FOR_ANYONE = list({
  personalData: 'subdomain business colorBackground colorText headerDegraded linkToStores fbPixel adsPixel',
  'personalData.images': 'logoId',
  preferences: 'settings.language payments.currency terms.terms',
  'preferences.signUpQuestions':
    'askWeight askHeight askObjective objective1 objective2 objective3 desc1 desc2 desc3',
  paymentsData: 'stripe_user_id',
})
/**
 * The fields of the public landing page. The `description` of a price is left out, because it is a private note of the
 * owner.
 */
const ON_LANDING_PAGE = list({
  'preferences.terms': 'privacy_policy',
  landingInfo: 'h1 h2 h3 youtubeURL faq transformations',
  'landingInfo.pricing': 'id plan name oldPrice recommended item1 item2 item3 item4 item5 item6 item7 item8',
})
const FOR_CLIENTS = list({
  '': 'appFooterType bookingPreferences',
  personalData: 'name surname domain images.profileId',
  preferences: 'terms signUpQuestions library print',
  'preferences.chat': 'calEventFeedBackMsg withAll preferencesLimitChat',
})
const FOR_TEAM = list({
  '': 'userId clientTags exerciseTags',
  personalData: 'email',
  preferences: 'chat colab payments workout',
  subscriptionData: 'teamProfessional archived lastActivity compliance',
})

/** The fields of a professional or collaborator, by the kind of reader. */
export const OF_PROFESSIONALS = {
  /** Name and picture, for members of the same group. */
  inGroups: fieldsOf(professionalShape, list({ personalData: 'name surname images.profileId' })),
  owned: fieldsOf(professionalShape),
  forAnyone: fieldsOf(professionalShape, FOR_ANYONE),
  forLandingPage: fieldsOf(professionalShape, [...FOR_ANYONE, ...ON_LANDING_PAGE]),
  forInvited: fieldsOf(
    professionalShape,
    list({
      personalData: 'name business colorBackground colorText headerDegraded images.logoId',
      preferences: 'settings.language',
    }),
  ),
  forClients: fieldsOf(professionalShape, [...FOR_ANYONE, ...FOR_CLIENTS]),
  forTeam: fieldsOf(professionalShape, [...FOR_ANYONE, ...FOR_CLIENTS, ...FOR_TEAM]),
}

/** The fields of a client that collaborators may read without the permission to see personal information. */
const NOT_PERSONAL = fieldsOf(
  clientShape,
  list({
    '': 'userId tags imgId createdAt isApart documents nutrition subscriptionData',
    settings: 'language',
    personalData: 'name surname services demo initialFormCompleted initialFormCompletedDate',
    'personalData.forms': 'id name formCompleted formCompletedDate',
    // All collaborators see the progress of their clients. The height is left out, because it belongs to the personal
    // data.
    evolution: 'goalText metrics checks photos',
    programs: 'idProgram idClientProgram name weeksCounter startDate endDate removed',
  }),
).fields

/**
 * Returns a function that selects the fields at these paths for a caller. It leaves out personal fields for
 * collaborators without the permission to see them.
 */
const asPermitted = (paths?: readonly string[]) => {
  const all = fieldsOf(clientShape, paths)
  const some = selectFields(Object.keys(all.fields).filter(path => NOT_PERSONAL[path]))
  return (caller: Caller) => (isPermitted(caller, 'user_info') ? all : some)
}

const IN_MENUS = list({
  '': 'userId tags imgId createdAt',
  settings: 'language',
  personalData: 'name surname email',
  subscriptionData:
    'professionalId collaboratorId status archived stripeCustomer configChat pendingInvitation',
})
const IN_LIST = [
  ...IN_MENUS,
  ...list({
    '': 'isApart',
    personalData: 'demo',
    subscriptionData:
      'stripeSubscription plan_name planActive waitingForOfferedPlan current_period_end lastDayToPay cancel_at_period_end ended_at archivedAt unreadPurchases compliance',
  }),
]
const ON_HOME = list({
  '': 'imgId',
  personalData: 'name surname',
  subscriptionData: 'archived canceled_at current_period_end compliance',
})

/** The fields of a client, by the place where they are shown. */
export const OF_CLIENTS = {
  /** All fields of the client's own document, except the day on which an automation will archive the client. */
  owned: selectFields(
    Object.keys(fieldsOf(clientShape).fields).filter(
      path => !/^subscriptionData\.(activeUntil|archivedAt)$/.test(path),
    ),
  ),
  inRecord: asPermitted(),
  inList: asPermitted(IN_LIST),
  /** The fields for searching and sorting lists. They do not depend on the permissions of the caller. */
  inAnyList: fieldsOf(clientShape, IN_LIST),
  inMenus: asPermitted(IN_MENUS),
  onHome: fieldsOf(clientShape, ON_HOME),
  /** Name and picture, for members of the same group. */
  inGroups: fieldsOf(clientShape, list({ '': 'imgId', personalData: 'name surname' })),
}

export const OF_USERS = { owned: fieldsOf(userShape) }
