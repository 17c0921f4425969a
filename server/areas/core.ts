import type { FileDocument, Professional } from '@/both/contract/core'
import { now } from '../time/clock'
import type { Caller } from '../connection/caller'
import { defineMethods } from '../connection/methods'
import { definePublications } from '../connection/publications'
import { keep, OF_CLIENTS, OF_PROFESSIONALS, OF_USERS } from '../connection/readable'
import { refuse } from '../connection/refuse'
import { ownClient, signedIn, teamOf, visibleClients } from '../connection/rights'
import { cleanMarkup } from '../mails/cleanMarkup'
import { headingOf, sendMail } from '../mails/outbox'
import { settings } from '../settings'
import { ownDocument } from '../connection/shownPlan'
import { db } from '../store/store'
import { noteUse } from './accounts/uses'

export const methods = defineMethods({
  addPlayerId(caller, { playerId }) {
    db.Users.change(signedIn(caller), user => Object.assign(user, { playerId }))
  },
  registerActivityInApp(caller, _userId, userAgent, version, timeZone, offset) {
    noteUse({ userId: signedIn(caller), userAgent, version, timeZone, offset, date: now() })
  },
  findTeamProf(caller, professionalId) {
    if (professionalId !== teamOf(caller)) refuse('notAllowed', 'Este no es tu equipo.')
    return db.Professionals.findOne(professionalId, OF_PROFESSIONALS.forTeam)
  },
  sendPrint(caller, { _id }, _professional, html, subject) {
    const { email } = ownClient(caller, _id).personalData
    if (!email) return refuse('noEmail', 'Este cliente no tiene correo electrónico.')
    const page = cleanMarkup(html)
    sendMail({ to: email, subject: subject.trim() || headingOf(page), html: page })
  },
})

/** As a list, since one that does not exist yet, or is not the caller's yet, may turn up later. */
const visibleClient = (caller: Caller, clientId: string) =>
  db.Clients.find({ ...visibleClients(caller), _id: clientId }, keep(['_id']))

const bySubdomain = (subdomain: string) => ({ 'personalData.subdomain': subdomain })
const images = (ids: (string | undefined)[]): { Images: readonly FileDocument[] } => ({
  Images: db.Images.find({ _id: { $in: ids.filter(id => id !== undefined) } }),
})

// Application-wide subscriptions start before the sign-in and outlive it: to a visitor they deliver nothing.
export const publications = definePublications({
  ownUser: ({ userId }) => (userId ? { Users: db.Users.find(userId, OF_USERS.owned) } : {}),
  professionalProfile: ({ userId }) =>
    userId ? { Professionals: db.Professionals.find({ userId }, OF_PROFESSIONALS.owned) } : {},
  teamProfessional: ({ role, teamId }) =>
    role === 'collaborator' && teamId
      ? { Professionals: db.Professionals.find(teamId, OF_PROFESSIONALS.forTeam) }
      : {},
  clientProfileByID(caller, clientId) {
    if (!clientId) return {}
    if (caller.role === 'client')
      return caller.client?._id === clientId ? { Clients: ownDocument(signedIn(caller)) } : {}
    return {
      Clients: db.Clients.find({ ...visibleClients(caller), _id: clientId }, OF_CLIENTS.inRecord(caller)),
    }
  },
  clientProfileByUserIdBasic: ({ userId }, asked) =>
    userId && userId === asked ? { Clients: ownDocument(userId) } : {},
  clientProfileByUserIdNutri: ({ userId }, asked) =>
    userId && userId === asked ? { Clients: ownDocument(userId) } : {},
  allClientsStatic: caller => ({
    Clients: db.Clients.find(visibleClients(caller), OF_CLIENTS.inMenus(caller)),
  }),
  singleProfessionalForClient({ client }) {
    if (!client) return {}
    const { professionalId } = client.subscriptionData
    return { Professionals: db.Professionals.find(professionalId, OF_PROFESSIONALS.forClients) }
  },
  conversationWithClient(caller, clientId) {
    const [client] = clientId ? visibleClient(caller, clientId) : []
    return client ? { Conversations: db.Conversations.find({ clientId }) } : {}
  },
  exposedProfessionalBySubdomain: (_caller, subdomain) =>
    subdomain
      ? { Professionals: db.Professionals.find(bySubdomain(subdomain), OF_PROFESSIONALS.forAnyone) }
      : {},
  profLogoBySubdomain: (_caller, subdomain) =>
    subdomain
      ? images(db.Professionals.find(bySubdomain(subdomain), keep(['personalData.images'])).map(logoOf))
      : {},
  defaultLogo: () => images([settings.logoDefaultId]),
  profLogo({ teamId }) {
    return teamId ? images(db.Professionals.find(teamId, keep(['personalData.images'])).map(logoOf)) : {}
  },
})

const logoOf = ({ personalData }: Professional) => personalData?.images?.logoId
