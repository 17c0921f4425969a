import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { asSpoken, businessName, fullName, languageOf } from '@/both/people'
import { endedBy } from '../accounts'
import { letter, sendLetter, sendWayIn, writeToOwner } from '../../mails/letter'
import { sendOrFind } from '../../mails/outbox'
import { isUnknown, recordOf, spokenOf } from '../../mails/reader'
import { db } from '../../store/store'
import { plannedFor } from '../../work/dueWork'

interface Receiver {
  email: string
  name: string
  userId?: string
}

const valuesFor = ({ email, name, userId }: Receiver, owner: Professional) => ({
  ...{ business: businessName(owner), name: asSpoken(name) },
  ended: endedBy(email, userId),
})

/** Invites somebody who is not a client yet to sign up. */
export const inviteClient = ({ email, name }: Receiver, owner: Professional, path: string) =>
  sendWayIn(
    email,
    languageOf(owner),
    letter('clients.invitation', valuesFor({ email, name }, owner), path),
    owner,
  )

/** To whoever finds an account with the own address that somebody else may have opened. */
export const offerNewStart = (email: string, language: Language, path: string) =>
  sendOrFind(email, () => sendWayIn(email, language, letter('clients.newStart', {}, path)))

/** Gives a client access to the app. */
export const giveAccess = (receiver: Receiver, owner: Professional, path: string, language: Language) =>
  sendWayIn(receiver.email, language, letter('clients.access', valuesFor(receiver, owner), path), owner)

/** Tells a client of a plan that waits in the app; whoever has no password chooses one by this path. */
export const tellOfOffer = (
  receiver: Receiver,
  owner: Professional,
  plan: string,
  language: Language,
  passwordPath?: string,
) => {
  const values = { ...valuesFor(receiver, owner), plan, needsPassword: !!passwordPath }
  const send = passwordPath ? sendWayIn : sendLetter
  send(receiver.email, language, letter('clients.offer', values, passwordPath ?? '/planes'), owner)
}

/** Tells the owner who has signed up. */
export const announceClient = (client: Client) =>
  writeToOwner(
    db.Professionals.findOne(client.subscriptionData.professionalId),
    letter('clients.newClient', { client: fullName(client) }, recordOf(client)),
  )

/** The same of all who have signed up and may be anybody. */
export const announceNewcomers = (owner: Professional | undefined, count: number) =>
  writeToOwner(owner, letter('clients.newcomers', { count }, '/clientes'))

/** Tells the owner what was sold: the service of a plan begins only when the owner says so. */
export function announcePurchase(client: Client, product: string, kind: 'plan' | 'product') {
  // Anybody can take what is free, in hundreds of names.
  if (isUnknown(client)) return
  const { professionalId, planActive } = client.subscriptionData
  const waits = planActive === false && !plannedFor('initiateService', client._id)
  const values = { client: fullName(client), product, waits }
  const letters = letter(
    kind === 'plan' ? 'clients.planSold' : 'clients.productSold',
    values,
    recordOf(client),
  )
  writeToOwner(db.Professionals.findOne(professionalId), letters)
}

/** Tells the owner that there are more clients than places. */
export const announceCrowd = (client: Client, owner: Professional) =>
  writeToOwner(owner, letter('clients.crowd', { client: fullName(client) }, recordOf(client)))

/** Whoever was archived has paid, or goes on with a paid plan, and is back, without anybody in the team having done anything. */
export function announceReturn(client: Client) {
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  writeToOwner(owner, letter('clients.comeBack', { client: spokenOf(client) }, recordOf(client)))
}
