/**
 * Stores the answers of people who sign up as clients. `enrol` creates a new client. `completeInvited` completes a
 * client whom the team has added before.
 */
import { campaignOf } from '@/both/campaign'
import { isPersonalInvitation, servicesOfLink, signatureOfLink } from '@/both/checkoutLink'
import type { Guest } from '@/both/contract/accounts'
import type { Client } from '@/both/contract/clients'
import type { Role } from '@/both/contract/core'
import type { Metric } from '@/both/contract/evolution'
import type { NewClient } from '@/both/contract/newClients'
import { wordIn } from '@/both/defaultWords'
import { languageOf } from '@/both/people'
import { BODY_WEIGHT, normalTagName } from '@/both/storedWords'
import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'
import { settings } from '../../settings'
import { db } from '../../store/store'
import { sendIfRoom } from '../../mails/outbox'
import { closeInvitations, hasPassword, isProof, mailFirstLink } from '../accounts'
import {
  carersIn,
  giveTags,
  insertClient,
  markUnconfirmed,
  findSignerRole,
  sendAccess,
  tagNamed,
  findPermittedTags,
} from '../clients'
import { hasPlaces, ownerOf } from './places'

/**
 * Returns the team's latest invitation for this email address. `originURL` is the link with which the client has opened
 * the sign-up. Throws if the link belongs to an invitation that no longer exists.
 */
export function latestInvitation(originURL: string | undefined, professionalId: string, email: string) {
  // Includes used invitations: a stranger may have signed up with the address before its real owner.
  const invitation = db.Guests.find({ type: 'client', professionalId, email }).at(-1)
  // If the link is valid, but there is no invitation, the invitation was deleted: the team has withdrawn it, corrected
  // the address, or deleted the client.
  if (!invitation && isPersonalInvitation(originURL) && isProof(signatureOfLink('proof', originURL), email))
    refuse('linkEnded')
  return invitation
}

/** Creates a client who has answered all questions. Call it in the transaction that creates the account. */
export function enrol(record: NewClient, professionalId: string, email: string, userId: string) {
  if (!hasPlaces(ownerOf(professionalId))) refuse('noPlaces')
  const { originURL } = record.personalData
  const invitation = latestInvitation(originURL, professionalId, email)
  const chosen = [...(invitation?.services ?? []), ...servicesOfLink(originURL)]
  const services = [...new Set(chosen)]
  const personalData = { ...record.personalData, ...(services.length && { services }) }
  const clientId = insertClient({ ...record, personalData }, email, userId, {
    professionalId,
    collaboratorId: carersIn(professionalId, invitation?.collaboratorId),
    plan_name: 'Invitado',
    utmSources: campaignOf(originURL),
  })
  markUnconfirmed(db.Clients.findOne(clientId)!)
  welcome(clientId, record, invitation)
  return clientId
}

/**
 * Completes an invited client who has answered all questions. If an answer is empty, the data that the team has entered
 * stays.
 */
export function completeInvited({ _id, userId }: Client, record: NewClient) {
  db.Clients.change(_id, client => {
    writeAnswers(client, record)
    const { subscriptionData } = client
    subscriptionData.pendingInvitation = false
    if (subscriptionData.plan_name === 'Añadido') subscriptionData.plan_name = 'Invitado'
  })
  if (userId) db.Users.change(userId, user => (user.profile = { ...user.profile, ...record.settings }))
  welcome(_id, record)
}

/**
 * Writes the answers into the client. An existing note of the trainer is not overwritten, nor is the email address for
 * signing in.
 */
function writeAnswers(client: Client, { personalData, evolution, consents, settings }: NewClient) {
  const { notes, email: _, services: __, ...answers } = personalData
  Object.assign(client.personalData, answers, notes && !client.personalData.notes && { notes })
  const { height, goalText, metrics = [] } = evolution
  client.evolution = { ...client.evolution, ...(height && { height }), ...(goalText && { goalText }) }
  const weight = metrics.find(({ id, current }) => id === BODY_WEIGHT && current)
  if (weight) client.evolution.metrics = withWeight(client.evolution.metrics, weight)
  Object.assign(
    client,
    { consents: consents && { ...consents, updateDate: now() } },
    settings && { settings },
  )
}

/** Sets the client's current weight. If there is already a first weight, the first weight does not change. */
function withWeight(metrics: Metric[] = [], weight: Metric) {
  const known = metrics.find(({ id }) => id === BODY_WEIGHT)
  const others = metrics.filter(metric => metric !== known)
  const isStarted = !!known?.data?.[0]?.y
  return [{ ...weight, ...known, ...(!isStarted && weight), current: weight.current }, ...others]
}

/**
 * Does everything that follows a sign-up. The client gets all tags of the link, but only the automations of the first
 * tag run. A client who has used the link of a mailed invitation also gets all tags of the latest invitation.
 */
function welcome(clientId: string, record: NewClient, invitation?: Guest) {
  const { personalData } = record
  const { subscriptionData, personalData: stored } = db.Clients.findOne(clientId)!
  const { professionalId } = subscriptionData
  const { names, by } = verifiedTags(
    { tags: record.tags, originURL: personalData.originURL },
    professionalId,
    stored.email!,
  )
  const isInvited = isProof(signatureOfLink('proof', personalData.originURL), stored.email!)
  const { tags: more = [], tagsBy } = (isInvited && invitation) || {}
  // The newest tag of the invitation comes first, even if the client has used the link of an earlier invitation.
  const known = [...names.filter(name => !more.includes(name)), ...more].filter(name =>
    tagNamed(professionalId, name),
  )
  const role = tagsBy === 'collaborator' ? tagsBy : by
  const [first, ...others] = findPermittedTags({ role, teamId: professionalId }, known, clientId)
  db.Clients.change(clientId, client => {
    client.tags = [...new Set([...(client.tags ?? []), ...others.filter(name => name !== first)])]
  })
  if (first) giveTags(clientId, [first])
  if (personalData.notes) {
    const language = languageOf(db.Professionals.findOne(professionalId))
    note(clientId, professionalId, wordIn(language, personalData.notes))
  }
  closeInvitations(professionalId, stored.email!, isInvited)
  sendIfRoom(() => greet(db.Clients.findOne(clientId)!))
}

/**
 * Sends a new client the first mail. If the email address is not confirmed yet, this mail only asks the client to
 * confirm it.
 */
function greet(client: Client) {
  const user = db.Users.findOne(client.userId!)!
  if (user.unconfirmed) mailFirstLink(user)
  else sendAccess(client, !hasPassword(user._id))
}

export interface SignUpLink {
  readonly originURL?: string
  readonly tags?: readonly string[]
}

/**
 * Returns the tags and services for a link that is mailed to a visitor. They come from the link with which the visitor
 * has opened the sign-up. Tags are only included if the team has put them into that link.
 */
export function teamDataOfLink(link: SignUpLink, professionalId: string, email: string) {
  const { names: tags, seal } = verifiedTags(link, professionalId, email)
  return { tags, seal, services: servicesOfLink(link.originURL) }
}

/**
 * Returns the tags of a link that really come from the team: the link has a valid signature (`seal`), or the tags are
 * in an invitation for this email address, or they belong to a phone app of this business.
 */
function verifiedTags(
  { tags = [], originURL }: SignUpLink,
  professionalId: string,
  email: string,
): { names: readonly string[]; by: Role; seal?: string } {
  const names = tags.map(normalTagName)
  const seal = signatureOfLink('seal', originURL)
  const sealer = findSignerRole(seal, professionalId, names)
  if (sealer) return { names, by: sealer, seal }
  const invitations = db.Guests.find({ type: 'client', professionalId, email })
  const { subdomain } = ownerOf(professionalId).personalData ?? {}
  const ofApps = settings.whiteLabelApps.filter(app => app.subdomain === subdomain).map(({ tag }) => tag)
  const known = [...invitations.flatMap(({ tags = [] }) => tags), ...ofApps].map(normalTagName)
  return {
    names: names.filter(name => known.includes(name)),
    by: invitations.at(-1)?.tagsBy ?? 'professional',
  }
}

const note = (clientId: string, owner: string, text: string) =>
  db.Notes.insert({ clientId, note: text, owner, createdAt: now(), updatedAt: now() })
