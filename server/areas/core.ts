import type { FileDocument, Professional } from '@/both/contract/core'
import { calculatedClients } from './clients/clientQuery'
import { now } from '../clock'
import type { Caller } from '../connection/caller'
import { defineMethods } from '../connection/methods'
import { definePublications } from '../connection/publications'
import { refuse } from '../connection/refuse'
import {
  forTeam,
  inTeam,
  isPermitted,
  ownClient,
  readableFields,
  signedIn,
  teamOf,
  visibleClients,
} from '../connection/rights'
import { cleanMarkup } from '../mails/cleanMarkup'
import { sendMail } from '../mails/outbox'
import { settings } from '../settings'
import { db } from '../store/store'

export const methods = defineMethods({
  addPlayerId(caller, { playerId }) {
    db.Users.change(signedIn(caller), user => Object.assign(user, { playerId }))
  },
  registerActivityInApp(caller, _userId, userAgent, version, timeZone, offset) {
    const use = { userId: signedIn(caller), userAgent, version, timeZone, offset, date: now() }
    db.Activity.insert(use)
  },
  allCollaborators(caller, asked) {
    const member = db.Professionals.findOne(
      'profId' in asked ? { _id: asked.profId } : { userId: asked.userId },
    )
    const teamId = member?.subscriptionData?.teamProfessional ?? member?._id
    if (teamId !== teamOf(caller)) refuse('notAllowed', 'Este no es tu equipo.')
    return db.Professionals.find({ 'subscriptionData.teamProfessional': teamId }).map(found => ({
      ...found,
      calculatedClients: calculatedClients(found._id),
    }))
  },
  findTeamProf(caller, professionalId) {
    if (professionalId !== teamOf(caller)) refuse('notAllowed', 'Este no es tu equipo.')
    return db.Professionals.findOne(professionalId)
  },
  sendPrint(caller, { _id }, _professional, html, subject) {
    const { email } = ownClient(caller, _id).personalData
    if (!email) return refuse('noEmail', 'Este cliente no tiene correo electrónico.')
    sendMail({ to: email, subject, html: cleanMarkup(html) })
  },
})

const keep = (paths: readonly string[]) => ({
  fields: Object.fromEntries(paths.map(path => [path, 1 as const])),
})

/** What anyone may read of a professional. */
const PUBLIC_FIELDS = [
  ...[
    'subdomain',
    'business',
    'colorBackground',
    'colorText',
    'headerDegraded',
    'images.logoId',
    'linkToStores.android',
    'linkToStores.ios',
    'fbPixel',
    'adsPixel',
  ].map(field => `personalData.${field}`),
  'preferences.settings.language',
  'preferences.payments.currency',
  'preferences.terms.terms',
  ...['askWeight', 'askHeight', 'askObjective'].map(field => `preferences.signUpQuestions.${field}`),
  ...[1, 2, 3]
    .flatMap(n => [`objective${n}`, `desc${n}`])
    .map(field => `preferences.signUpQuestions.${field}`),
  'paymentsData.stripe_user_id',
]

/** What screens read of clients that they do not subscribe themselves. */
const LISTED_CLIENT_FIELDS = [
  'userId',
  'tags',
  'imgId',
  'createdAt',
  ...['name', 'surname', 'email'].map(field => `personalData.${field}`),
  ...['professionalId', 'collaboratorId', 'status', 'archived', 'stripeCustomer'].map(
    field => `subscriptionData.${field}`,
  ),
]
const HOME_CLIENT_FIELDS = [
  ...LISTED_CLIENT_FIELDS,
  ...['canceled_at', 'current_period_end', 'compliance'].map(field => `subscriptionData.${field}`),
]

/** Matters between the professional and the platform, of no concern to the clients. */
const NOT_FOR_CLIENTS = {
  fields: { registerInfo: 0, consents: 0, notifications: 0, 'personalData.referralCode': 0 },
} as const

/** What a collaborator reads of a client only when the owner allows it. */
const NOT_FOR_ALL_COLLABORATORS = {
  fields: {
    'personalData.email': 0,
    'personalData.phone': 0,
    'personalData.notes': 0,
    'personalData.parQ': 0,
  },
} as const

/** As a list, since one that does not exist yet, or is not the caller's yet, may turn up later. */
const visibleClient = (caller: Caller, clientId: string) =>
  db.Clients.find({ ...visibleClients(caller), _id: clientId }, keep(['_id']))

const listedClients = (caller: Caller, fields: readonly string[]) => ({
  Clients: db.Clients.find(visibleClients(caller), keep(readableFields(caller, fields))),
})
const bySubdomain = (subdomain: string) => ({ 'personalData.subdomain': subdomain })
const images = (ids: (string | undefined)[]): { Images: readonly FileDocument[] } => ({
  Images: db.Images.find({ _id: { $in: ids.filter(id => id !== undefined) } }),
})

// Application-wide subscriptions start before the sign-in and outlive it: to a visitor they deliver nothing.
export const publications = definePublications({
  ownUser: ({ userId }) => (userId ? { Users: db.Users.find(userId) } : {}),
  professionalProfile: ({ userId }) => (userId ? { Professionals: db.Professionals.find({ userId }) } : {}),
  clientProfileByID(caller, clientId) {
    if (!clientId) return {}
    const readsAll = caller.role === 'client' || isPermitted(caller, 'user_info')
    const selector = { ...visibleClients(caller), _id: clientId }
    return { Clients: db.Clients.find(selector, readsAll ? {} : NOT_FOR_ALL_COLLABORATORS) }
  },
  clientProfileByUserIdBasic: ({ userId }, asked) =>
    userId && userId === asked ? { Clients: db.Clients.find({ userId }, { fields: { nutrition: 0 } }) } : {},
  clientProfileByUserIdNutri: ({ userId }, asked) =>
    userId && userId === asked ? { Clients: db.Clients.find({ userId }) } : {},
  allClientsStatic: caller => forTeam(caller, () => listedClients(caller, LISTED_CLIENT_FIELDS)),
  allClientsToDashboardPT: caller => forTeam(caller, () => listedClients(caller, HOME_CLIENT_FIELDS)),
  singleProfessionalForClient({ client }) {
    if (!client) return {}
    return { Professionals: db.Professionals.find(client.subscriptionData.professionalId, NOT_FOR_CLIENTS) }
  },
  conversationWithClient(caller, clientId) {
    const [client] = clientId ? visibleClient(caller, clientId) : []
    return client ? { Conversations: db.Conversations.find({ clientId }) } : {}
  },
  exposedProfessionalBySubdomain: (_caller, subdomain) =>
    subdomain ? { Professionals: db.Professionals.find(bySubdomain(subdomain), keep(PUBLIC_FIELDS)) } : {},
  profesionalExposedLanding: (_caller, subdomain) =>
    subdomain
      ? {
          Professionals: db.Professionals.find(
            bySubdomain(subdomain),
            keep([...PUBLIC_FIELDS, 'landingInfo']),
          ),
        }
      : {},
  profLogoBySubdomain: (_caller, subdomain) =>
    subdomain
      ? images(db.Professionals.find(bySubdomain(subdomain), keep(['personalData.images'])).map(logoOf))
      : {},
  defaultLogo: () => images([settings.logoDefaultId]),
  profLogo({ teamId }) {
    return teamId ? images(db.Professionals.find(teamId, keep(['personalData.images'])).map(logoOf)) : {}
  },
  allProfileImages: caller => images(profilePictures(caller)),
})

const logoOf = ({ personalData }: Professional) => personalData?.images?.logoId

/** Of the team and its clients; a client sees those of the team and the own one. */
function profilePictures(caller: Caller) {
  const { teamId } = caller
  if (!teamId) return []
  const team = db.Professionals.find(inTeam(teamId), keep(['personalData.images']))
  const clients = db.Clients.find({ ...visibleClients(caller), imgId: { $exists: true } }, keep(['imgId']))
  return [
    ...team.map(({ personalData }) => personalData?.images?.profileId),
    ...clients.map(({ imgId }) => imgId),
  ]
}
