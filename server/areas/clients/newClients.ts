import { checkoutPath, servicesOfLink } from '@/both/checkoutLink'
import type { Guest } from '@/both/contract/accounts'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import type { NewClient } from '@/both/contract/newClients'
import { languageOf } from '@/both/people'
import { NO_SERVICE } from '@/both/storedWords'
import {
  checkNewEmail,
  createAccount,
  invitationPath,
  normalEmail,
  openAccount,
  sendInvitation,
} from '../accounts'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { presentMembers, ownerOnly, permitted, professionalSide, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import { chosenTags, giveTags } from './automations'
import { sendAutomaticForms } from '../forms'
import { inviteClient, offerPlan } from './clientMails'

export const methods = defineMethods({
  createClient: (caller, record, professionalId, email, kind) =>
    kind === 'client'
      ? signUp(caller, record, professionalId, normalEmail(email))
      : addClient(caller, record, normalEmail(email)),
  addGuest(caller, { _guest }) {
    const email = normalEmail(_guest.email)
    checkNewEmail(email)
    const guest = { ..._guest, email, createdAt: now() }
    return { url: guest.type === 'client' ? inviteToSignUp(caller, guest) : inviteToTeam(caller, guest) }
  },
})

type NewGuest = Omit<Guest, '_id'> & { email: string; name: string }

function inviteToTeam(caller: Caller, { email, name, surname, type, createdAt }: NewGuest) {
  const owner = ownerOnly(caller)
  const invitation = { email, name, surname, type, createdAt, professionalId: owner._id }
  const _id = db.Guests.insert(invitation)
  sendInvitation({ ...invitation, _id }, owner)
  return `/invitacion/${_id}`
}

function inviteToSignUp(caller: Caller, guest: NewGuest) {
  permitted(caller, 'addNewClientsCol')
  const owner = db.Professionals.findOne(teamOf(caller))!
  const collaboratorId = ownCarers(caller, guest.collaboratorId)
  db.Guests.insert({ ...guest, collaboratorId, professionalId: owner._id })
  const { email, name, surname } = guest
  const tags = guest.tags && chosenTags(owner._id, guest.tags)
  const path = checkoutPath(subdomainOf(owner), { product: 'invitation', email, name, surname, tags })
  inviteClient(guest, owner, path)
  return path
}

const subdomainOf = ({ personalData }: Professional) =>
  personalData?.subdomain ?? refuse('noSubdomain', 'Elige primero la dirección de tu negocio en tu perfil.')

/** Whoever works alone looks after everybody. */
const carersIn = (team: string, chosen: readonly string[] = []) => {
  const members = presentMembers(team)
  return members.length === 1 ? members : members.filter(id => chosen.includes(id))
}

/** Collaborators look after whom they add. */
const ownCarers = (caller: Caller, chosen: readonly string[] = []) =>
  carersIn(
    teamOf(caller),
    caller.role === 'collaborator' ? [...chosen, professionalSide(caller)._id] : chosen,
  )

/** What every new client starts with, whoever has written it down. */
const insertClient = (
  record: NewClient,
  email: string,
  userId: string,
  subscriptionData: Client['subscriptionData'],
) => {
  const clientId = db.Clients.insert({
    ...record,
    userId,
    createdAt: now(),
    tags: [],
    notifications: { chat: false, task: false },
    personalData: { services: [NO_SERVICE], ...record.personalData, email },
    subscriptionData: { status: 'activeGuest', compliance: { week: 0, month: 0 }, ...subscriptionData },
  })
  sendAutomaticForms(clientId, subscriptionData.professionalId)
  return clientId
}

/** The client's account has no password until its owner chooses one by a link of a mail. */
function addClient(caller: Caller, record: NewClient, email: string) {
  permitted(caller, 'addNewClientsCol')
  const owner = db.Professionals.findOne(teamOf(caller))!
  const userId = createAccount(email, undefined, 'client', { language: languageOf(owner) })
  const plans = record.subscriptionData.offeredPlans?.map(({ plan }) => ownPlan(owner._id, plan))
  const clientId = insertClient(record, email, userId, {
    professionalId: owner._id,
    collaboratorId: ownCarers(caller, record.subscriptionData.collaboratorId),
    plan_name: 'Añadido',
    ...(plans
      ? { waitingForOfferedPlan: true, offeredPlans: plans.map(({ _id }) => ({ plan: _id })) }
      : { pendingInvitation: true }),
  })
  giveTags(clientId, chosenTags(owner._id, record.tags ?? []))
  if (plans?.length)
    offerPlan({ email, name: record.personalData.name }, owner, plans[0]!.name, invitationPath(userId))
  return clientId
}

const ownPlan = (owner: string, _id: string) =>
  db.SubscriptionPlans.findOne({ _id, owner, removed: false }) ??
  refuse('notFound', 'Este plan ya no existe. Elige otro.')

/** Clients who have just signed up, by the connection on which they did. */
const signUps = new WeakMap<object, string>()
export const signedUpHere = ({ connection }: Caller) => signUps.get(connection)

/** The page asks for the automations of the tags itself, once the client exists. */
function signUp(caller: Caller, record: NewClient, professionalId: string, email: string) {
  const owner = db.Professionals.findOne({ _id: professionalId, 'subscriptionData.teamProfessional': null })
  if (!owner) return refuse('notFound', 'No hemos encontrado a este profesional.')
  const invitations = db.Guests.find({ type: 'client', professionalId, email, enrolledAt: null })
  const invitation = invitations.at(-1)
  const { services = servicesOfLink(record.personalData.originURL) } = invitation ?? {}
  const collaboratorId = carersIn(professionalId, invitation?.collaboratorId)
  const userId = openAccount(caller, email, 'client', record.settings ?? {})
  const personalData = { ...record.personalData, ...(services.length && { services }) }
  const clientId = insertClient({ ...record, personalData }, email, userId, {
    professionalId,
    collaboratorId,
    plan_name: 'Invitado',
  })
  const tags = db.Tags.find({ professionalId, type: 'client', name: { $in: record.tags ?? [] } })
  db.Clients.change(clientId, client => (client.tags = tags.map(({ name }) => name)))
  for (const { _id } of invitations)
    db.Guests.change(_id, guest => Object.assign(guest, { enrolledAt: now() }))
  signUps.set(caller.connection, clientId)
  return clientId
}
