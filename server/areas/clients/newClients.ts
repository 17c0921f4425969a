import { checkoutPath } from '@/both/checkoutLink'
import type { Guest } from '@/both/contract/accounts'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import type { NewClient } from '@/both/contract/newClients'
import { NO_SERVICE, normalTagName } from '@/both/storedWords'
import { checkWantedEmail, createInvited, normalEmail, proofOf, sendInvitation } from '../accounts'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { presentMembers, ownerOnly, permitted, professionalSide, teamOf } from '../../connection/rights'
import { isSealed, sealOf } from '../../connection/seals'
import { db } from '../../store/store'
import { chosenTags, giveTags } from './automations'
import { sendAutomaticForms } from '../forms'
import { offerPlan } from './clientAccess'
import { inviteClient } from './clientMails'

export const methods = defineMethods({
  sealTags: (caller, tags) => sealOfTags(teamOf(caller), chosenTags(caller, tags)),
  addGuest(caller, { _guest }) {
    const email = normalEmail(_guest.email)
    checkWantedEmail(email)
    const guest = { ..._guest, email, createdAt: now() }
    return { url: guest.type === 'client' ? inviteToSignUp(caller, guest) : inviteToTeam(caller, guest) }
  },
})

type NewGuest = Omit<Guest, '_id'> & { email: string; name: string }

/** Whoever is invited once more stands among the invitations once, and finds the same link. */
function keepInvitation(invitation: Omit<Guest, '_id'>) {
  const { professionalId, email, type } = invitation
  const open = db.Guests.findOne({ professionalId, email, type, enrolledAt: null })
  if (!open) return db.Guests.insert(invitation)
  db.Guests.change(open._id, guest => Object.assign(guest, invitation))
  return open._id
}

/** Whoever is a client is invited no more; what the invitation gives still counts when the person signs up. */
export function endInvitations(professionalId: string, email: string) {
  for (const { _id } of db.Guests.find({ type: 'client', enrolledAt: null, professionalId, email }))
    db.Guests.change(_id, guest => (guest.enrolledAt = now()))
}

const linkOf = ({ professionalId, email, name, surname, tags }: Omit<Guest, '_id'>) => {
  const seal = tags && sealOfTags(professionalId!, tags, email)
  return { product: 'invitation', email, name, surname, tags, seal }
}

/** Where the invited person signs up. Only the link in the mail proves whose address it is. */
export function withLink(guest: Guest): Guest {
  const { subdomain } = db.Professionals.findOne(guest.professionalId!)?.personalData ?? {}
  if (guest.enrolledAt) return guest
  if (guest.type === 'collaborator') return { ...guest, url: linkToTeam(guest._id) }
  return subdomain ? { ...guest, url: checkoutPath(subdomain, linkOf(guest)) } : guest
}
const linkToTeam = (guestId: string) => `/invitacion/${guestId}`

function inviteToTeam(caller: Caller, { email, name, surname, type, createdAt }: NewGuest) {
  const owner = ownerOnly(caller)
  const invitation = { email, name, surname, type, createdAt, professionalId: owner._id }
  const _id = keepInvitation(invitation)
  sendInvitation({ ...invitation, _id }, owner, proofOf(email))
  return linkToTeam(_id)
}

function inviteToSignUp(caller: Caller, guest: NewGuest) {
  permitted(caller, 'addNewClientsCol')
  const owner = db.Professionals.findOne(teamOf(caller))!
  const collaboratorId = ownCarers(caller, guest.collaboratorId)
  keepInvitation({ ...guest, collaboratorId, professionalId: owner._id })
  const tags = guest.tags && chosenTags(caller, guest.tags)
  const link = linkOf({ ...guest, tags, professionalId: owner._id })
  const subdomain = subdomainOf(owner)
  inviteClient(guest, owner, checkoutPath(subdomain, { ...link, proof: proofOf(guest.email) }))
  return checkoutPath(subdomain, link)
}

/** With an address, the link is for its owner alone. */
const sealed = (teamId: string, tags: readonly string[], email?: string) => [
  ...['tags', teamId, tags.map(normalTagName)],
  ...(email ? [email] : []),
]
const sealOfTags = (...link: Parameters<typeof sealed>) => sealOf(...sealed(...link))
/** Whether the team has made a link with exactly these tags, for everybody or for this address. */
export const areSealed = (seal: string, teamId: string, tags: readonly string[], email: string) =>
  isSealed(seal, ...sealed(teamId, tags)) || isSealed(seal, ...sealed(teamId, tags, email))

const subdomainOf = ({ personalData }: Professional) =>
  personalData?.subdomain ?? refuse('noSubdomain', 'Elige primero la dirección de tu negocio en tu perfil.')

/** Whoever works alone looks after everybody. */
export const carersIn = (team: string, chosen: readonly string[] = []) => {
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
export const insertClient = (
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
    subscriptionData: { status: 'activeGuest', ...subscriptionData },
  })
  sendAutomaticForms(clientId, subscriptionData.professionalId)
  return clientId
}

/** The client's account has no password until its owner chooses one by a link of a mail. */
export function addClient(caller: Caller, record: NewClient, email: string) {
  permitted(caller, 'addNewClientsCol')
  const owner = db.Professionals.findOne(teamOf(caller))!
  const userId = createInvited(email)
  const plans = record.subscriptionData.offeredPlans?.map(({ plan }) => ownPlan(owner._id, plan))
  const clientId = insertClient(record, email, userId, {
    professionalId: owner._id,
    collaboratorId: ownCarers(caller, record.subscriptionData.collaboratorId),
    plan_name: 'Añadido',
    ...(plans
      ? { waitingForOfferedPlan: true, offeredPlans: plans.map(({ _id }) => ({ plan: _id })) }
      : { pendingInvitation: true }),
  })
  endInvitations(owner._id, normalEmail(email))
  giveTags(clientId, chosenTags(caller, record.tags ?? []))
  if (plans?.length) offerPlan(db.Clients.findOne(clientId)!, plans[0]!.name)
  return clientId
}

const ownPlan = (owner: string, _id: string) =>
  db.SubscriptionPlans.findOne({ _id, owner, removed: false }) ??
  refuse('notFound', 'Este plan ya no existe. Elige otro.')
