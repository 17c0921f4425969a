import { randomBytes } from 'node:crypto'
import type { Client, Professional } from '@/both/contract/core'
import { hashOf } from '../accounts/accounts'
import { now } from '../clock'
import { asSpoken, sendLetter, type Letter } from '../mails/letter'
import { db } from '../store/store'

const DAY = 24 * 3_600_000
const DAYS_TO_ACCEPT = 14

/** A path at which the owner of an account chooses a password, once. */
export function passwordPath(userId: string) {
  const token = randomBytes(32).toString('base64url')
  const endsAt = new Date(now().getTime() + DAYS_TO_ACCEPT * DAY)
  db.PasswordLinks.insert({ _id: hashOf(token), userId, endsAt })
  return `/nueva-contrasena/${token}`
}

const send = (to: string, { preferences }: Professional, letters: { es: Letter; en: Letter }) =>
  sendLetter(to, letters[preferences?.settings?.language ?? 'es'])

const businessOf = ({ personalData }: Professional) => personalData?.business || personalData?.name || ''

/** Invites somebody who is not a client yet to sign up. */
export const inviteClient = (guest: { email: string; name: string }, owner: Professional, path: string) => {
  const business = businessOf(owner)
  send(guest.email, owner, {
    es: {
      subject: `${business} te invita a entrenar`,
      title: `¡Hola, ${asSpoken(guest.name)}!`,
      paragraphs: [`${business} te ha invitado a su app. Regístrate y empezad a trabajar juntos.`],
      button: { label: 'Registrarme', path },
    },
    en: {
      subject: `${business} invites you to train`,
      title: `Hello, ${asSpoken(guest.name)}!`,
      paragraphs: [`${business} has invited you to the app. Sign up and start working together.`],
      button: { label: 'Sign up', path },
    },
  })
}

/** Gives a client access to the app, where the offered plan waits. */
export const offerPlan = ({ userId, personalData }: Client, owner: Professional, plan: string) => {
  const business = businessOf(owner)
  const path = passwordPath(userId!)
  send(personalData.email!, owner, {
    es: {
      subject: `${business} te ofrece un plan`,
      title: `¡Hola, ${asSpoken(personalData.name)}!`,
      paragraphs: [
        `${business} ha pensado en ti para el plan «${plan}».`,
        'Elige una contraseña y entra en la app: allí puedes ver el plan y contratarlo.',
      ],
      button: { label: 'Elegir mi contraseña', path },
      footnote: `El enlace sirve una sola vez y caduca en ${DAYS_TO_ACCEPT} días.`,
    },
    en: {
      subject: `${business} offers you a plan`,
      title: `Hello, ${asSpoken(personalData.name)}!`,
      paragraphs: [
        `${business} would like you to take the plan “${plan}”.`,
        'Choose a password and open the app: there you can see the plan and take it.',
      ],
      button: { label: 'Choose my password', path },
      footnote: `The link works once, within ${DAYS_TO_ACCEPT} days.`,
    },
  })
}
