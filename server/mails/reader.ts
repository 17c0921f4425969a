import type { Client } from '@/both/contract/clients'
import type { Language, Professional, User } from '@/both/contract/core'
import { fullName, languageOf } from '@/both/people'
import { ROUTES } from '@/both/routes'
import { db } from '../store/store'
import { written } from '../texts'

/** In which language somebody is written to, and in whose name. */
interface Reader {
  language: Language
  business?: Professional
}

/** Anybody can have opened this account, with any name in it: until its address is confirmed, no mail carries a word of it. */
export function mayBeAnybody(userId?: string) {
  const user = userId ? db.Users.findOne(userId) : undefined
  return !!user?.unconfirmed && !!user.byVisitor
}

/** Whoever has paid, or was assigned by hand, is somebody for the team, confirmed or not. */
const isKnown = ({ _id: clientId, subscriptionData: { isAssigned, stripeCustomer: customer } }: Client) =>
  !!isAssigned ||
  (!!customer && !!db.CardInvoices.findOne({ customer, status: 'paid', total: { $gt: 0 } })) ||
  !!db.Receipts.findOne({ clientId, state: 'payed' })

/** Has signed up, and nobody knows yet who it is. */
export const isUnknown = (client: Client) => mayBeAnybody(client.userId) && !isKnown(client)

/** How the owner of a business reads of a client. */
export const spokenOf = (client: Client): Record<Language, string> => {
  const name = fullName(client)
  return isUnknown(client) ? written('mails.aClient') : { es: name, en: name }
}

const asKnown = (business?: Professional): Professional | undefined =>
  business && mayBeAnybody(business.userId)
    ? { ...business, personalData: { business: written('mails.aTrainer')[languageOf(business)] } }
    : business

/** Until the own language of a client is known, it is that of the business. */
export function readerOf({
  userId = '',
  settings,
  subscriptionData,
}: Pick<Client, 'userId' | 'settings' | 'subscriptionData'>): Reader {
  const business = db.Professionals.findOne(subscriptionData.professionalId)
  const own = db.Users.findOne(userId)?.profile?.language ?? settings?.language
  return { language: own ?? languageOf(business), business: asKnown(business) }
}

export function readerOfAccount({ _id, profile }: User): Reader {
  const client = db.Clients.findOne({ userId: _id })
  return client ? readerOf(client) : { language: profile?.language ?? 'es' }
}

/** Where letters lead that tell the team about a client. */
export const recordOf = ({ _id }: Pick<Client, '_id'>) =>
  ROUTES.clientInformation[0].replace(':clientId', _id)
