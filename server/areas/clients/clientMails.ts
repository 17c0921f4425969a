import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { asSpoken, businessName, fullName, languageOf } from '@/both/people'
import { endedBy } from '../accounts'
import { sendLetter, sendWayIn } from '../../mails/letter'
import { mayBeAnybody, spokenOf } from '../../mails/reader'
import { db } from '../../store/store'
import { plannedFor } from '../../work/dueWork'

const greeting = {
  es: (name: string) => (name ? `¡Hola, ${asSpoken(name)}!` : '¡Hola!'),
  en: (name: string) => (name ? `Hello, ${asSpoken(name)}!` : 'Hello!'),
}

interface Receiver {
  email: string
  name: string
  userId?: string
}

/** Invites somebody who is not a client yet to sign up. */
export const inviteClient = ({ email, name }: Receiver, owner: Professional, path: string) => {
  const business = businessName(owner)
  const ended = endedBy(email)
  sendWayIn(
    email,
    languageOf(owner),
    {
      es: {
        subject: `${business} te invita a su app`,
        title: greeting.es(name),
        paragraphs: [
          `${business} te ha invitado a su app. Regístrate y empezad a trabajar juntos.`,
          ...ended.es,
        ],
        button: { label: 'Registrarme', path },
      },
      en: {
        subject: `${business} invites you to its app`,
        title: greeting.en(name),
        paragraphs: [
          `${business} has invited you to the app. Sign up and start working together.`,
          ...ended.en,
        ],
        button: { label: 'Sign up', path },
      },
    },
    owner,
  )
}

/** To whoever finds an account with the own address that somebody else may have opened. */
export const offerNewStart = (email: string, language: Language, path: string, owner?: Professional) =>
  sendWayIn(
    email,
    language,
    {
      es: {
        subject: 'Ya hay una cuenta con tu correo',
        title: '¿La abriste tú?',
        paragraphs: [
          'Alguien se registró con este correo y nadie lo ha confirmado. Si fuiste tú, inicia sesión como siempre.',
          'Si no, empieza de cero con este enlace: la otra cuenta se borra.',
        ],
        button: { label: 'Empezar de cero', path },
      },
      en: {
        subject: 'There is an account with your email',
        title: 'Was it you who opened it?',
        paragraphs: [
          'Somebody signed up with this email, and nobody has confirmed it. If it was you, just sign in.',
          'If not, begin anew with this link: the other account is deleted.',
        ],
        button: { label: 'Begin anew', path },
      },
    },
    owner,
  )

/** Gives a client access to the app. */
export const giveAccess = (
  { email, name, userId }: Receiver,
  owner: Professional,
  path: string,
  language: Language,
) => {
  const business = businessName(owner)
  const ended = endedBy(email, userId)
  sendWayIn(
    email,
    language,
    {
      es: {
        subject: `${business} te da acceso a su app`,
        title: greeting.es(name),
        paragraphs: [
          `Ya tienes tu cuenta en la app de ${business}: allí te esperan tus entrenamientos y tu seguimiento.`,
          ...ended.es,
        ],
        button: { label: 'Entrar en la app', path },
      },
      en: {
        subject: `${business} gives you access to the app`,
        title: greeting.en(name),
        paragraphs: [
          `You have an account in the app of ${business}: your workouts and your progress are waiting.`,
          ...ended.en,
        ],
        button: { label: 'Open the app', path },
      },
    },
    owner,
  )
}

/** Tells a client of a plan that waits in the app; whoever has no password chooses one by this path. */
export const tellOfOffer = (
  { email, name, userId }: Receiver,
  owner: Professional,
  plan: string,
  language: Language,
  passwordPath?: string,
) => {
  const business = businessName(owner)
  const ended = endedBy(email, userId)
  const wayIn = (toPassword: string, toPlan: string) => ({
    label: passwordPath ? toPassword : toPlan,
    path: passwordPath ?? '/planes',
  })
  const send = passwordPath ? sendWayIn : sendLetter
  send(
    email,
    language,
    {
      es: {
        subject: `${business} te ofrece un plan`,
        title: greeting.es(name),
        paragraphs: [
          `${business} ha pensado en ti para el plan «${plan}».`,
          passwordPath
            ? 'Elige una contraseña y entra en la app: allí puedes ver el plan y contratarlo.'
            : 'Míralo y contrátalo en la app.',
          ...ended.es,
        ],
        button: wayIn('Elegir mi contraseña', 'Ver el plan'),
        footnote: passwordPath && 'El enlace sirve una sola vez y caduca en 14 días.',
      },
      en: {
        subject: `${business} offers you a plan`,
        title: greeting.en(name),
        paragraphs: [
          `${business} would like you to take the plan “${plan}”.`,
          passwordPath
            ? 'Choose a password and open the app: there you can see the plan and take it.'
            : 'See it and take it in the app.',
          ...ended.en,
        ],
        button: wayIn('Choose my password', 'See the plan'),
        footnote: passwordPath && 'The link works once, within 14 days.',
      },
    },
    owner,
  )
}

const recordOf = ({ _id }: Client) => `/clientes/${_id}/informacion`

/** Tells the owner who has signed up. */
export const announceClient = (client: Client, owner: Professional) => {
  if (!owner.personalData?.email) return
  const name = spokenOf(client)
  const path = recordOf(client)
  const isConfirmed = !mayBeAnybody(client.userId)
  sendLetter(owner.personalData.email, languageOf(owner), {
    es: {
      subject: `${name.es} ya está en tu app`,
      title: 'Tienes un cliente más',
      paragraphs: [
        `${name.es} se ha registrado. Ya puedes planificar su primera semana.`,
        ...(isConfirmed ? [] : ['Todavía no ha confirmado su correo.']),
      ],
      button: { label: 'Ver su ficha', path },
    },
    en: {
      subject: `${name.en} is in your app now`,
      title: 'You have a new client',
      paragraphs: [
        `${name.en} has signed up. You can plan the first week now.`,
        ...(isConfirmed ? [] : ['The email is not confirmed yet.']),
      ],
      button: { label: 'See the record', path },
    },
  })
}

/** Tells the owner what was sold: the service of a plan begins only when the owner says so. */
export function announcePurchase(client: Client, product: string, kind: 'plan' | 'product') {
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  if (!owner?.personalData?.email) return
  const name = spokenOf(client)
  const { planActive } = client.subscriptionData
  const waits = kind === 'plan' && planActive === false && !plannedFor('initiateService', client._id)
  const path = recordOf(client)
  const [es, en] = kind === 'plan' ? ['contratado', 'taken'] : ['comprado', 'bought']
  sendLetter(owner.personalData.email, languageOf(owner), {
    es: {
      subject: `${name.es} ha ${es} «${product}»`,
      title: kind === 'plan' ? 'Has vendido un plan' : 'Has vendido un producto',
      paragraphs: [
        `${name.es} ha ${es} «${product}».`,
        ...(waits
          ? [
              'Inicia el servicio en su ficha, en «Planes y productos», cuando lo tengas todo preparado. Hasta entonces no se le cobra nada más.',
            ]
          : []),
      ],
      button: { label: 'Ver su ficha', path },
    },
    en: {
      subject: `${name.en} has ${en} “${product}”`,
      title: kind === 'plan' ? 'You have sold a plan' : 'You have sold a product',
      paragraphs: [
        `${name.en} has ${en} “${product}”.`,
        ...(waits
          ? [
              'Start the service in the record, under “Plans and products”, when you are ready. Until then, nothing more is charged.',
            ]
          : []),
      ],
      button: { label: 'See the record', path },
    },
  })
}

/** Tells the owner that there are more clients than places. */
export function announceCrowd(client: Client, owner: Professional) {
  if (!owner.personalData?.email) return
  const name = fullName(client)
  const path = recordOf(client)
  sendLetter(owner.personalData.email, languageOf(owner), {
    es: {
      subject: 'Tienes más clientes que plazas',
      title: 'Tienes más clientes que plazas',
      paragraphs: [
        `${name} se registró cuando quedaba sitio y acaba de confirmar su correo. Le hemos dejado entrar, pero tus plazas ya estaban ocupadas.`,
      ],
      button: { label: 'Ver su ficha', path },
    },
    en: {
      subject: 'You have more clients than places',
      title: 'You have more clients than places',
      paragraphs: [
        `${name} signed up when there was room and has just confirmed the email. We have let this client in, but your places were taken.`,
      ],
      button: { label: 'See the record', path },
    },
  })
}

/** Whoever was archived has paid, or goes on with a paid plan, and is back, without anybody in the team having done anything. */
export function announceReturn(client: Client) {
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)
  if (!owner?.personalData?.email) return
  const { es, en } = spokenOf(client)
  const path = recordOf(client)
  sendLetter(owner.personalData.email, languageOf(owner), {
    es: {
      subject: `${es} ha vuelto`,
      title: `${es} ha vuelto`,
      paragraphs: [
        `${es} estaba en tus clientes archivados. Ha pagado, o sigue con el plan que tenía pagado, y vuelve a tener acceso a tu app.`,
      ],
      button: { label: 'Ver su ficha', path },
    },
    en: {
      subject: `${en} is back`,
      title: `${en} is back`,
      paragraphs: [
        `${en} was among your archived clients, has paid or goes on with a plan that is paid, and can use your app again.`,
      ],
      button: { label: 'See the record', path },
    },
  })
}
