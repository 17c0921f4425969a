import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { fixCapitals, businessName, fullName, languageOf } from '@/both/people'
import { lostEmailWarning } from '../accounts'
import { letter, sendLetter, sendAccessMail, writeToOwner } from '../../mails/letter'
import { sendOrFind } from '../../mails/outbox'
import { isUnknownClient, recordOf, nameForTeam } from '../../mails/recipients'
import { db } from '../../store/store'
import { dateInText } from '../../texts'
import { findDueTime } from '../../work/dueWork'
import { zoneOfPlan } from '../payments'

interface Recipient {
  email: string
  name: string
  userId?: string
}

const valuesFor = ({ email, name, userId }: Recipient, owner: Professional) => ({
  business: businessName(owner),
  name: fixCapitals(name),
  ended: lostEmailWarning(email, userId),
})

/** Invites a person who is not a client yet to sign up. */
export const inviteClient = ({ email, name }: Recipient, owner: Professional, path: string) =>
  sendAccessMail(
    email,
    languageOf(owner),
    letter('clients.invitation', valuesFor({ email, name }, owner), path),
    owner,
  )

/** Sends a sign-up link to the owner of an email with which somebody else has created an account. */
export const offerNewStart = (email: string, language: Language, path: string) =>
  sendOrFind(email, () => sendAccessMail(email, language, letter('clients.newStart', {}, path)))

/** Sends a client the link to the app. */
export const mailAccess = (receiver: Recipient, owner: Professional, path: string, language: Language) =>
  sendAccessMail(receiver.email, language, letter('clients.access', valuesFor(receiver, owner), path), owner)

/** Tells a client that a plan is offered in the app. Clients without a password choose one at `passwordPath`. */
export const mailOffer = (
  receiver: Recipient,
  owner: Professional,
  plan: string,
  language: Language,
  passwordPath?: string,
) => {
  const values = { ...valuesFor(receiver, owner), plan, needsPassword: !!passwordPath }
  const send = passwordPath ? sendAccessMail : sendLetter
  send(receiver.email, language, letter('clients.offer', values, passwordPath ?? '/planes'), owner)
}

export const announceClient = (client: Client) =>
  writeToOwner(
    db.Professionals.findOne(client.subscriptionData.professionalId),
    letter('clients.newClient', { client: fullName(client) }, recordOf(client)),
  )

/** Tells the owner how many new clients have neither confirmed their email nor paid anything. */
export const announceNewcomers = (owner: Professional | undefined, count: number) =>
  writeToOwner(owner, letter('clients.newcomers', { count }, '/clientes'))

/** Tells the owner about a sale. The mail also says if the owner has to start the service of the plan. */
export function announcePurchase(client: Client, product: string, kind: 'plan' | 'product') {
  // The owner gets no mail about unconfirmed clients: one visitor could take a free product under hundreds of names.
  if (isUnknownClient(client)) return
  const { professionalId, planActive } = client.subscriptionData
  const waits = planActive === false && !findDueTime('initiateService', client._id)
  const values = { client: fullName(client), product, waits }
  const letters = letter(
    kind === 'plan' ? 'clients.planSold' : 'clients.productSold',
    values,
    recordOf(client),
  )
  writeToOwner(db.Professionals.findOne(professionalId), letters)
}

/** Tells the owner that the business has more active clients than its limit allows. */
export const announceTooManyClients = (client: Client, owner: Professional) =>
  writeToOwner(owner, letter('clients.crowd', { client: fullName(client) }, recordOf(client)))

/** Tells the owner that an archived client is active again, because of a payment or because a plan continues. */
export function announceReturn(client: Client) {
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  writeToOwner(owner, letter('clients.comeBack', { client: nameForTeam(client) }, recordOf(client)))
}

/** Tells the owner that a client's plan continues after the planned day of archiving, so that this day was removed. */
export function announceStay(client: Client) {
  const { archivedAt, professionalId } = client.subscriptionData
  const day = dateInText(archivedAt!, zoneOfPlan(client))
  const letters = letter('clients.stays', { client: nameForTeam(client), day }, recordOf(client))
  writeToOwner(db.Professionals.findOne(professionalId), letters)
}
