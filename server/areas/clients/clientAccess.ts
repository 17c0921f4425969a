import type { Client } from '@/both/contract/clients'
import type { Language } from '@/both/contract/core'
import { languageOf } from '@/both/people'
import { createAccount, invitationPath } from '../accounts'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { giveAccess } from './clientMails'

/** Mails a way into the app, with a link to choose a password or, for who has one, to the sign-in. */
export function sendAccess(
  { _id, userId, personalData, subscriptionData }: Client,
  choosesPassword: boolean,
) {
  const { email, name } = personalData
  if (!email) return refuse('noEmail', 'Este cliente no tiene correo electrónico.')
  const owner = db.Professionals.findOne(subscriptionData.professionalId)!
  const account = userId ?? openAccount(_id, email, languageOf(owner))
  const path = choosesPassword ? invitationPath(account) : '/acceso'
  giveAccess({ email, name }, owner, path, db.Users.findOne(account)?.profile?.language)
}

/** The client's account begins with the first invitation. */
function openAccount(clientId: string, email: string, language: Language) {
  const userId = createAccount(email, undefined, 'client', { language })
  db.Clients.change(clientId, client => (client.userId = userId))
  return userId
}
