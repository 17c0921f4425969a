/**
 * Finds the language in which to write to a client, and the names that a mail may contain. Visitors can create accounts
 * with any name. Until such an account is confirmed, mails must not contain its name, because strangers could use the
 * name to send texts to others.
 */
import type { Client } from '@/both/contract/clients'
import type { Language, Professional, User } from '@/both/contract/core'
import { fullName, languageOf } from '@/both/people'
import { ROUTES } from '@/both/routes'
import { db } from '../store/store'
import { serverText } from '../texts'

/** The language in which to write to a client, and the business that writes. */
interface Reader {
  language: Language
  business?: Professional
}

/**
 * Whether a visitor has created this account and nobody has confirmed its address. Mails must not contain any text from
 * such an account.
 */
export function isUnverifiedAccount(userId?: string) {
  const user = userId ? db.Users.findOne(userId) : undefined
  return !!user?.unconfirmed && !!user.byVisitor
}

/**
 * Whether the team knows who the client is: the client has paid, or was assigned to a team member by hand. Such clients
 * may appear in mails even if their address is not confirmed.
 */
const isKnown = ({ _id: clientId, subscriptionData: { isAssigned, stripeCustomer: customer } }: Client) =>
  !!isAssigned ||
  (!!customer && !!db.CardInvoices.findOne({ customer, status: 'paid', total: { $gt: 0 } })) ||
  !!db.Receipts.findOne({ clientId, state: 'payed' })

/** Whether a visitor has created the client's account, and the team cannot know yet who the client is. */
export const isUnknownClient = (client: Client) => isUnverifiedAccount(client.userId) && !isKnown(client)

/** Returns the client's name for mails to the team, or "a client" if `isUnknownClient`. */
export const nameForTeam = (client: Client): Record<Language, string> => {
  const name = fullName(client)
  return isUnknownClient(client) ? serverText('mails.aClient') : { es: name, en: name }
}

const withoutUnverifiedName = (business?: Professional): Professional | undefined =>
  business && isUnverifiedAccount(business.userId)
    ? { ...business, personalData: { business: serverText('mails.aTrainer')[languageOf(business)] } }
    : business

/**
 * Returns the language in which to write to a client, and the business that writes. If the client has not chosen a
 * language, the mail is in the language of the business.
 */
export function recipientOf({
  userId = '',
  settings,
  subscriptionData,
}: Pick<Client, 'userId' | 'settings' | 'subscriptionData'>): Reader {
  const business = db.Professionals.findOne(subscriptionData.professionalId)
  const own = db.Users.findOne(userId)?.profile?.language ?? settings?.language
  return { language: own ?? languageOf(business), business: withoutUnverifiedName(business) }
}

export function recipientOfAccount({ _id, profile }: User): Reader {
  const client = db.Clients.findOne({ userId: _id })
  return client ? recipientOf(client) : { language: profile?.language ?? 'es' }
}

/** Returns the path of a client's record, for links in mails to the team. */
export const recordOf = ({ _id }: Pick<Client, '_id'>) =>
  ROUTES.clientInformation[0].replace(':clientId', _id)
