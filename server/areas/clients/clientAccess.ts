import type { Client } from '@/both/contract/clients'
import { languageOf } from '@/both/people'
import { createAccount, hasPassword, invitationPath } from '../accounts'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { giveAccess, tellOfOffer } from './clientMails'

/** Mails a way into the app, with a link to choose a password or, for who has one, to the sign-in. */
export function sendAccess(client: Client, choosesPassword: boolean) {
  const { email, name } = client.personalData
  if (!email) return refuse('noEmail', 'Este cliente no tiene correo electrónico.')
  const { account, owner, language } = accountOf(client, email)
  giveAccess({ email, name }, owner, choosesPassword ? invitationPath(account) : '/acceso', language)
}

/** Mails that a plan waits in the app, with the way in for who has not chosen a password yet. */
export function offerPlan(client: Client, plan: string) {
  const { email, name } = client.personalData
  if (!email) return
  const { account, owner, language } = accountOf(client, email)
  const path = hasPassword(account) ? undefined : invitationPath(account)
  tellOfOffer({ email, name }, owner, plan, language, path)
}

/** The client's account begins with the first mail of this kind. */
function accountOf({ _id, userId, subscriptionData }: Client, email: string) {
  const owner = db.Professionals.findOne(subscriptionData.professionalId)!
  const account = userId ?? createAccount(email, undefined, 'client', { language: languageOf(owner) })
  if (!userId) db.Clients.change(_id, client => (client.userId = account))
  return { account, owner, language: db.Users.findOne(account)?.profile?.language ?? languageOf(owner) }
}
