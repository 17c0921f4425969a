/** Adds clients by hand, and sends invitations (`Guests`) to new clients and collaborators. */
import { checkoutPath } from '@/both/checkoutLink'
import type { Guest } from '@/both/contract/accounts'
import type { Client } from '@/both/contract/clients'
import type { Professional, Role } from '@/both/contract/core'
import type { NewClient } from '@/both/contract/newClients'
import { NO_SERVICE, normalTagName, servicesToStore } from '@/both/storedWords'
import { mayOffer } from '@/both/subscribeRules'
import {
  closeInvitations,
  checkInvitedEmail,
  createInvited,
  changeEmailForTeam,
  hasPassword,
  mayGetEmail,
  normalEmail,
  openTeamInvitation,
  proofOf,
  sendInvitation,
} from '../accounts'
import { now } from '../../time/clock'
import { countCall } from '../../connection/attempts'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownerOnly, permitted, presentMembers, professionalSide, teamOf } from '../../rights/rights'
import { isSignedBy, sign } from '../../rights/signatures'
import { sendIfRoom } from '../../mails/outbox'
import { db } from '../../store/store'
import { checkChosenTags, giveTags, tagNamed } from './automations'
import { sendAutomaticForms } from '../forms'
import { refuseEndedVoucher } from '../vouchers'
import { offerPlan, sendAccess } from './clientAccess'
import { inviteClient } from './clientMails'

export const methods = defineMethods({
  sealTags: (caller, tags) =>
    sign(...sealedValues(caller.role, teamOf(caller), checkChosenTags(caller, tags))),
  addGuest(caller, { _guest }) {
    const email = normalEmail(_guest.email)
    checkIsNew(caller, email)
    checkInvitedEmail(email)
    const guest = { ..._guest, email, createdAt: now() }
    return { url: guest.type === 'client' ? inviteToSignUp(caller, guest) : inviteToTeam(caller, guest) }
  },
})

/**
 * Throws if the email belongs to a client of the team. Such a client needs no invitation: the team can send a link from
 * the client's record.
 */
function checkIsNew(caller: Caller, email: string) {
  const ofTeam = { 'subscriptionData.professionalId': teamOf(caller), 'personalData.email': email }
  const client = email && db.Clients.findOne(ofTeam)
  if (!client) return
  permitTakingOver(caller, client.subscriptionData)
  refuse('alreadyClient')
}

/**
 * Changes the email of a client. Only the owner of the team may do this, because the reader of the new email gets
 * access to the client's account. Throws if the client already signs in with a working email: then only the client can
 * change it.
 */
export function changeClientEmail(
  caller: Caller,
  { _id, userId, personalData, subscriptionData }: Client,
  typed: string,
) {
  const email = normalEmail(typed)
  if (email === (personalData.email ?? '')) return
  if (caller.role !== 'professional') refuse('ownerSettles')
  // The result reveals whether an email has an account. So these calls are limited, like invitations.
  countCall(caller, 'lookups')
  const user = userId ? db.Users.findOne(userId) : undefined
  if (user && !mayGetEmail(user)) refuse('ownEmail')
  checkIsNew(caller, email)
  const invitation = findPermittedInvitation(caller, email)
  checkInvitedEmail(email)
  const needsNewLink = !!user && (hasPassword(user._id) || !subscriptionData.pendingInvitation)
  if (user) changeEmailForTeam(user._id, email)
  else db.Clients.change(_id, client => (client.personalData.email = email))
  moveInvitations(teamOf(caller), personalData.email ?? '', email)
  closeInvitations(teamOf(caller), email)
  if (invitation) applyInvitation(_id, invitation)
  if (needsNewLink) sendIfRoom(() => sendAccess(db.Clients.findOne(_id)!, true))
}

type NewGuest = Omit<Guest, '_id'> & { email: string; name: string }

const findOpenInvitation = ({ professionalId, email, type }: Omit<Guest, '_id'>) =>
  db.Guests.findOne({ professionalId, email, type, enrolledAt: null })

/**
 * Returns the open invitation to this email, if there is one. Throws if the caller is a collaborator who was not chosen
 * as trainer in the invitation.
 */
function findPermittedInvitation(caller: Caller, email: string) {
  const invitation = findOpenInvitation({ type: 'client', professionalId: teamOf(caller), email })
  if (invitation) permitTakingOver(caller, invitation)
  return invitation
}

/** Moves the invitations of a client to the new email, so that nobody can use them with the former email any more. */
function moveInvitations(professionalId: string, former: string, email: string) {
  for (const { _id } of db.Guests.find({ type: 'client', professionalId, email: former }))
    db.Guests.change(_id, guest => (guest.email = email))
}

/** Merges the services of a client and an invitation. */
const mergeServices = (...chosen: ({ services?: readonly string[] } | undefined)[]) =>
  servicesToStore(chosen.flatMap(of => of?.services ?? []))
function applyInvitation(clientId: string, invitation: Guest) {
  db.Clients.change(clientId, ({ personalData }) => {
    personalData.services = mergeServices(personalData, invitation)
  })
  giveTags(clientId, invitation.tags ?? [])
}

/**
 * Stores an invitation. If there already is an open invitation for the same email, updates it, so that its link still
 * works.
 */
function storeInvitation(invitation: Omit<Guest, '_id'>) {
  const open = findOpenInvitation(invitation)
  if (!open) return db.Guests.insert(invitation)
  db.Guests.change(open._id, guest => Object.assign(guest, invitation))
  return open._id
}

/**
 * Returns the parameters for a sign-up link. The tags in the link have no effect, unless the team has invited the
 * person with these tags.
 */
const linkParameters = ({ email, name, surname, tags }: Omit<Guest, '_id'>) => ({
  product: 'invitation',
  email,
  name,
  surname,
  tags,
})

/**
 * Adds the sign-up link to an invitation, so that the team can copy the link. Unlike the link in the mail, this link
 * does not confirm the email.
 */
export function withLink(guest: Guest): Guest {
  const { subdomain } = db.Professionals.findOne(guest.professionalId!)?.personalData ?? {}
  if (guest.enrolledAt) return guest
  if (guest.type === 'collaborator')
    return db.Guests.findOne(openTeamInvitation(guest._id)) ? { ...guest, url: linkToTeam(guest._id) } : guest
  return subdomain ? { ...guest, url: checkoutPath(subdomain, linkParameters(guest)) } : guest
}
const linkToTeam = (guestId: string) => `/invitacion/${guestId}`

function inviteToTeam(caller: Caller, { email, name, surname, type, createdAt }: NewGuest) {
  const owner = ownerOnly(caller)
  const invitation = { email, name, surname, type, createdAt, professionalId: owner._id }
  // Inviting somebody again updates the open invitation, so that its first link still works. An expired invitation is
  // deleted instead: its link must not work again.
  const former = findOpenInvitation(invitation)
  if (former && !db.Guests.findOne(openTeamInvitation(former._id))) db.Guests.remove(former._id)
  const _id = storeInvitation(invitation)
  sendInvitation({ ...invitation, _id }, owner, proofOf(email))
  return linkToTeam(_id)
}

function inviteToSignUp(caller: Caller, guest: NewGuest) {
  permitted(caller, 'addNewClientsCol')
  const owner = db.Professionals.findOne(teamOf(caller))!
  const invitation = mergeInvitation(caller, { ...guest, professionalId: owner._id })
  storeInvitation(invitation)
  const link = linkParameters(invitation)
  const subdomain = subdomainOf(owner)
  inviteClient(guest, owner, checkoutPath(subdomain, { ...link, proof: proofOf(guest.email) }))
  return checkoutPath(subdomain, link)
}

/**
 * Merges an invitation with the open invitation for the same person. Fields that are empty in the new invitation keep
 * their stored values.
 */
function mergeInvitation(caller: Caller, guest: Omit<Guest, '_id'>): Omit<Guest, '_id'> {
  const before = findOpenInvitation(guest)
  const { tags: formerTags = [], tagsBy = 'professional' } = before ?? {}
  // The new tags come first, because a sign-up runs only the automations of the first tag.
  const tags = [...new Set([...checkChosenTags(caller, guest.tags ?? [], formerTags), ...formerTags])]
  const services = [...new Set([...(before?.services ?? []), ...(guest.services ?? [])])]
  const isByOwner = caller.role === 'professional' || (formerTags.length > 0 && tagsBy === 'professional')
  return {
    ...guest,
    name: guest.name || before?.name,
    surname: guest.surname || before?.surname,
    ...(services.length && { services }),
    tags,
    tagsBy: isByOwner ? 'professional' : 'collaborator',
    collaboratorId: carersFor(caller, guest.collaboratorId, before),
  }
}

const sealedValues = (by: Role | undefined, teamId: string, tags: readonly string[]) => [
  ...[by === 'collaborator' ? 'tagsByCollaborator' : 'tags', teamId, tags.map(normalTagName)],
]
/**
 * Returns the role of the team member who has signed a sign-up link with these tags, or undefined if the signature
 * (`seal`) is wrong.
 */
export const findSignerRole = (seal: string, teamId: string, tags: readonly string[]) =>
  (['professional', 'collaborator'] as const).find(by => isSignedBy(seal, ...sealedValues(by, teamId, tags)))

const subdomainOf = ({ personalData }: Professional) => personalData?.subdomain ?? refuse('noSubdomain')

/** Returns the chosen trainers who are still in the team. If the team has only one member, returns that member. */
export const carersIn = (team: string, chosen: readonly string[] = []) => {
  const members = presentMembers(team)
  return members.length === 1 ? members : members.filter(id => chosen.includes(id))
}

/** Returns the trainers of a new client. A collaborator who adds a client always becomes one of the trainers. */
const ownCarers = (caller: Caller, chosen: readonly string[] = []) =>
  carersIn(
    teamOf(caller),
    caller.role === 'collaborator' ? [...chosen, professionalSide(caller)._id] : chosen,
  )

/**
 * Returns the trainers of an invited person. If the person was invited before, only the owner can choose other
 * trainers.
 */
const carersFor = (caller: Caller, chosen: readonly string[] = [], before?: Guest) =>
  before && (caller.role === 'collaborator' || !chosen.length)
    ? carersIn(teamOf(caller), before.collaboratorId)
    : ownCarers(caller, chosen)

/** Creates a client with the values that every new client has, and sends the automatic forms. */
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

/** Adds a client by hand. The account has no password until the client chooses one by a mailed link. */
export function addClient(caller: Caller, record: NewClient, email: string) {
  permitted(caller, 'addNewClientsCol')
  const owner = db.Professionals.findOne(teamOf(caller))!
  const invitation = findPermittedInvitation(caller, email)
  checkIsNew(caller, email)
  const userId = createInvited(email)
  const plans = record.subscriptionData.offeredPlans?.map(({ plan }) => findOfferedPlan(caller, plan))
  const personalData = {
    ...record.personalData,
    services: mergeServices(record.personalData, invitation),
  }
  const clientId = insertClient({ ...record, personalData }, email, userId, {
    professionalId: owner._id,
    collaboratorId: carersFor(caller, record.subscriptionData.collaboratorId, invitation),
    plan_name: 'Añadido',
    ...(plans
      ? { waitingForOfferedPlan: true, offeredPlans: plans.map(({ _id }) => ({ plan: _id })) }
      : { pendingInvitation: true }),
  })
  closeInvitations(owner._id, email)
  const invitedWith = (invitation?.tags ?? []).filter(name => tagNamed(owner._id, name))
  giveTags(clientId, checkChosenTags(caller, [...invitedWith, ...(record.tags ?? [])], [], invitation?.tags))
  if (plans?.length) offerPlan(db.Clients.findOne(clientId)!, plans[0]!.name)
  return clientId
}

/** Throws if the caller is a collaborator who does not look after this client or invited person. */
function permitTakingOver(caller: Caller, { collaboratorId }: Pick<Guest, 'collaboratorId'>) {
  if (caller.role === 'collaborator' && !collaboratorId?.includes(professionalSide(caller)._id))
    refuse('invitedByTeam')
}

const findOfferedPlan = (caller: Caller, _id: string) => {
  const plan = db.SubscriptionPlans.findOne({ _id, owner: teamOf(caller), removed: false })
  if (!plan || !mayOffer(caller.role, plan)) return refuse('planGone')
  refuseEndedVoucher(plan)
  return plan
}
