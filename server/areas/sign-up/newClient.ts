import { campaignOf } from '@/both/campaign'
import { namesSomebody, servicesOfLink, signOfLink } from '@/both/checkoutLink'
import type { Guest } from '@/both/contract/accounts'
import type { Client } from '@/both/contract/clients'
import type { Role } from '@/both/contract/core'
import type { Metric } from '@/both/contract/evolution'
import type { NewClient } from '@/both/contract/newClients'
import { wordIn } from '@/both/defaultWords'
import { languageOf } from '@/both/people'
import { BODY_WEIGHT, normalTagName } from '@/both/storedWords'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { settings } from '../../settings'
import { db } from '../../store/store'
import { sendIfRoom } from '../../mails/outbox'
import { awaitNoMore, hasPassword, isProof, mailFirstLink } from '../accounts'
import {
  carersIn,
  giveTags,
  insertClient,
  keepApart,
  sealerOf,
  sendAccess,
  tagNamed,
  tagsOfLink,
} from '../clients'
import { hasPlaces, ownerOf } from './places'

/** What the team has invited somebody with, who comes by this link. */
export function invitationBy(originURL: string | undefined, professionalId: string, email: string) {
  // Somebody else may have signed up with the address in the meantime, and ended the invitation.
  const invitation = db.Guests.find({ type: 'client', professionalId, email }).at(-1)
  // The owner has withdrawn it since, corrected the address, or deleted the client.
  if (!invitation && namesSomebody(originURL) && isProof(signOfLink('proof', originURL), email))
    refuse('linkEnded', 'Este enlace ya se ha utilizado o ha caducado. Pide otro.')
  return invitation
}

/** Somebody new has answered everything. Belongs into the transaction that opens the account. */
export function enrol(record: NewClient, professionalId: string, email: string, userId: string) {
  if (!hasPlaces(ownerOf(professionalId)))
    refuse('noPlaces', 'Este profesional no acepta más clientes por ahora.')
  const { originURL } = record.personalData
  const invitation = invitationBy(originURL, professionalId, email)
  const chosen = [...(invitation?.services ?? []), ...servicesOfLink(originURL)]
  const services = [...new Set(chosen)]
  const personalData = { ...record.personalData, ...(services.length && { services }) }
  const clientId = insertClient({ ...record, personalData }, email, userId, {
    professionalId,
    collaboratorId: carersIn(professionalId, invitation?.collaboratorId),
    plan_name: 'Invitado',
    utmSources: campaignOf(originURL),
  })
  keepApart(db.Clients.findOne(clientId)!)
  welcome(clientId, record, invitation)
  return clientId
}

/** An invited client has answered everything: what was known stays where nothing is said. */
export function completeInvited({ _id, userId }: Client, record: NewClient) {
  db.Clients.change(_id, client => {
    takeOver(client, record)
    const { subscriptionData } = client
    subscriptionData.pendingInvitation = false
    if (subscriptionData.plan_name === 'Añadido') subscriptionData.plan_name = 'Invitado'
  })
  if (userId) db.Users.change(userId, user => (user.profile = { ...user.profile, ...record.settings }))
  welcome(_id, record)
}

/** The trainer's remark stays as it is, beside which the goal stands among the notes, and so does the address that signs in. */
function takeOver(client: Client, { personalData, evolution, consents, settings }: NewClient) {
  const { notes, email: _, services: __, ...told } = personalData
  Object.assign(client.personalData, told, notes && !client.personalData.notes && { notes })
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

/** Where the client has started stays, once it is known. */
function withWeight(metrics: Metric[] = [], weight: Metric) {
  const known = metrics.find(({ id }) => id === BODY_WEIGHT)
  const others = metrics.filter(metric => metric !== known)
  const isStarted = !!known?.data?.[0]?.y
  return [{ ...weight, ...known, ...(!isStarted && weight), current: weight.current }, ...others]
}

/**
 * What follows from every sign-up. Of the link's tags all are given, and the first one runs its automations. Whoever has come
 * by a mail gets those of the whole invitation, also where an older one was opened.
 */
function welcome(clientId: string, record: NewClient, invitation?: Guest) {
  const { personalData } = record
  const { subscriptionData, personalData: stored } = db.Clients.findOne(clientId)!
  const { professionalId } = subscriptionData
  const { names, by } = tagsByTeam(
    { tags: record.tags, originURL: personalData.originURL },
    professionalId,
    stored.email!,
  )
  const isInvited = isProof(signOfLink('proof', personalData.originURL), stored.email!)
  const { tags: more = [], tagsBy } = (isInvited && invitation) || {}
  const known = [...new Set([...names, ...more])].filter(name => tagNamed(professionalId, name))
  const role = tagsBy === 'collaborator' ? tagsBy : by
  const [first, ...others] = tagsOfLink({ role, teamId: professionalId }, known, clientId)
  db.Clients.change(clientId, client => {
    client.tags = [...new Set([...(client.tags ?? []), ...others.filter(name => name !== first)])]
  })
  if (first) giveTags(clientId, [first])
  if (personalData.notes) {
    const language = languageOf(db.Professionals.findOne(professionalId))
    note(clientId, professionalId, wordIn(language, personalData.notes))
  }
  awaitNoMore(professionalId, stored.email!, isInvited)
  sendIfRoom(() => greet(db.Clients.findOne(clientId)!))
}

/** Whoever may be anybody reads no more than what shows that it is them. */
function greet(client: Client) {
  const user = db.Users.findOne(client.userId!)!
  if (user.unconfirmed) mailFirstLink(user)
  else sendAccess(client, !hasPassword(user._id))
}

export interface CameBy {
  readonly originURL?: string
  readonly tags?: readonly string[]
}

/** What a link in a mail goes on with, of the one by which somebody has come: nothing but what the team has put there. */
export function keptOfLink(came: CameBy, professionalId: string, email: string) {
  const { names: tags, seal } = tagsByTeam(came, professionalId, email)
  return { tags, seal, services: servicesOfLink(came.originURL) }
}

/**
 * Of the tags in the link by which somebody has come, those that the team has put there: for everybody under a seal, else
 * for whom it has invited with them. Those of a phone app are the deployment's.
 */
function tagsByTeam(
  { tags = [], originURL }: CameBy,
  professionalId: string,
  email: string,
): { names: readonly string[]; by: Role; seal?: string } {
  const names = tags.map(normalTagName)
  const seal = signOfLink('seal', originURL)
  const sealer = sealerOf(seal, professionalId, names)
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
