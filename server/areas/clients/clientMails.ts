import type { Professional } from '@/both/contract/core'
import { asSpoken, businessName, languageOf } from '@/both/people'
import { sendLetter } from '../../mails/letter'

interface Receiver {
  email: string
  name: string
}

/** Invites somebody who is not a client yet to sign up. */
export const inviteClient = ({ email, name }: Receiver, owner: Professional, path: string) => {
  const business = businessName(owner)
  sendLetter(
    email,
    languageOf(owner),
    {
      es: {
        subject: `${business} te invita a entrenar`,
        title: `¡Hola, ${asSpoken(name)}!`,
        paragraphs: [`${business} te ha invitado a su app. Regístrate y empezad a trabajar juntos.`],
        button: { label: 'Registrarme', path },
      },
      en: {
        subject: `${business} invites you to train`,
        title: `Hello, ${asSpoken(name)}!`,
        paragraphs: [`${business} has invited you to the app. Sign up and start working together.`],
        button: { label: 'Sign up', path },
      },
    },
    owner,
  )
}

/** Gives a client access to the app. */
export const giveAccess = (
  { email, name }: Receiver,
  owner: Professional,
  path: string,
  language = languageOf(owner),
) => {
  const business = businessName(owner)
  sendLetter(
    email,
    language,
    {
      es: {
        subject: `${business} te da acceso a su app`,
        title: `¡Hola, ${asSpoken(name)}!`,
        paragraphs: [
          `${business} te ha abierto una cuenta en su app: allí te esperan tus entrenamientos y tu seguimiento.`,
        ],
        button: { label: 'Entrar en la app', path },
      },
      en: {
        subject: `${business} gives you access to the app`,
        title: `Hello, ${asSpoken(name)}!`,
        paragraphs: [
          `${business} has opened an account for you: your workouts and your progress are waiting.`,
        ],
        button: { label: 'Open the app', path },
      },
    },
    owner,
  )
}

/** Gives a client access to the app, where the offered plan waits. */
export const offerPlan = ({ email, name }: Receiver, owner: Professional, plan: string, path: string) => {
  const business = businessName(owner)
  sendLetter(
    email,
    languageOf(owner),
    {
      es: {
        subject: `${business} te ofrece un plan`,
        title: `¡Hola, ${asSpoken(name)}!`,
        paragraphs: [
          `${business} ha pensado en ti para el plan «${plan}».`,
          'Elige una contraseña y entra en la app: allí puedes ver el plan y contratarlo.',
        ],
        button: { label: 'Elegir mi contraseña', path },
        footnote: 'El enlace sirve una sola vez y caduca en 14 días.',
      },
      en: {
        subject: `${business} offers you a plan`,
        title: `Hello, ${asSpoken(name)}!`,
        paragraphs: [
          `${business} would like you to take the plan “${plan}”.`,
          'Choose a password and open the app: there you can see the plan and take it.',
        ],
        button: { label: 'Choose my password', path },
        footnote: 'The link works once, within 14 days.',
      },
    },
    owner,
  )
}
