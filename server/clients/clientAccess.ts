import type { Client, Professional } from '@/both/contract/core'
import { createAccount } from '../accounts/accounts'
import { refuse } from '../connection/refuse'
import { asSpoken, sendLetter, type Letter } from '../mails/letter'
import { db } from '../store/store'
import { passwordPath } from './newClientMails'

/** The client's account, which begins with the first invitation. */
function accountOf({ _id, userId, personalData }: Client, language?: 'es' | 'en') {
  if (userId) return userId
  const newId = createAccount(personalData.email!, undefined, 'client', { language })
  db.Clients.change(_id, client => (client.userId = newId))
  return newId
}

/** Mails a way into the app, with a link to choose a password or, for who has one, to the sign-in. */
export function sendAccess(client: Client, choosesPassword: boolean) {
  const { email, name } = client.personalData
  if (!email) return refuse('noEmail', 'Este cliente no tiene correo electrónico.')
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  const language = owner?.preferences?.settings?.language ?? 'es'
  const userId = accountOf(client, language)
  const path = choosesPassword ? passwordPath(userId) : '/acceso'
  sendLetter(email, LETTERS[language](asSpoken(name), businessOf(owner), path))
}

const businessOf = (owner?: Professional) => owner?.personalData?.business || owner?.personalData?.name || ''

const LETTERS: Record<'es' | 'en', (name: string, business: string, path: string) => Letter> = {
  es: (name, business, path) => ({
    subject: `${business} te da acceso a su app`,
    title: `¡Hola, ${name}!`,
    paragraphs: [
      `${business} te ha abierto una cuenta en su app: allí te esperan tus entrenamientos y tu seguimiento.`,
    ],
    button: { label: 'Entrar en la app', path },
  }),
  en: (name, business, path) => ({
    subject: `${business} gives you access to the app`,
    title: `Hello, ${name}!`,
    paragraphs: [`${business} has opened an account for you: your workouts and your progress are waiting.`],
    button: { label: 'Open the app', path },
  }),
}
