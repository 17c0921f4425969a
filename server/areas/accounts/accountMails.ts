import type { Guest } from '@/both/contract/accounts'
import type { Professional, User } from '@/both/contract/core'
import { asSpoken, businessName, fullName, languageOf } from '@/both/people'
import { sendLetter, sendWayBack, sendWayIn } from '../../mails/letter'
import { readerOfAccount } from '../../mails/reader'
import { endedBy } from './unused'

/** Whoever has never opened the account need not go on with what somebody else has told there. */
export const sendPasswordLink = (user: User, path: string, isUnused: boolean) => {
  const { language, business } = readerOfAccount(user)
  const letters = {
    es: {
      subject: 'Elige una contraseña nueva',
      title: 'Elige una contraseña nueva',
      paragraphs: [
        'Hemos recibido una petición para cambiar la contraseña de tu cuenta.',
        ...(isUnused
          ? [
              'Si esta cuenta no la abriste tú, no la cambies: regístrate con este correo y te enviaremos un enlace para empezar de cero.',
            ]
          : []),
      ],
      button: { label: 'Cambiar la contraseña', path },
      footnote: 'El enlace caduca en una hora. Si no lo has pedido tú, no tienes que hacer nada.',
    },
    en: {
      subject: 'Choose a new password',
      title: 'Choose a new password',
      paragraphs: [
        'Somebody has asked to change the password of your account.',
        ...(isUnused
          ? [
              'If you did not open this account, leave it: sign up with this email, and we will send you a link to begin anew.',
            ]
          : []),
      ],
      button: { label: 'Change the password', path },
      footnote: 'The link works for one hour. If it was not you, there is nothing you need to do.',
    },
  }
  sendWayBack(user.email, language, letters, business)
}

/** Asks whoever reads an address to show that it is the account's. It may take the place of another one that nobody uses. */
export const askToConfirm = (email: string, user: User, path: string, endsOther: boolean) => {
  const { language, business } = readerOfAccount(user)
  const letters = {
    es: {
      subject: 'Confirma tu correo',
      title: 'Confirma tu correo',
      paragraphs: [
        'Alguien ha escrito esta dirección en su cuenta. Si has sido tú, confírmala: a partir de entonces recibirás aquí tus avisos.',
        ...(endsOther
          ? ['Hay otra cuenta con esta dirección que nadie ha confirmado ni usado: si confirmas, se borra.']
          : []),
      ],
      button: { label: 'Confirmar mi correo', path },
      footnote: 'Si no has sido tú, no tienes que hacer nada: no te escribiremos más.',
    },
    en: {
      subject: 'Confirm your email',
      title: 'Confirm your email',
      paragraphs: [
        'Somebody has entered this address in an account. If it was you, confirm it: from then on your notices arrive here.',
        ...(endsOther
          ? [
              'Another account has this address, which nobody has confirmed or used: if you confirm, it is deleted.',
            ]
          : []),
      ],
      button: { label: 'Confirm my email', path },
      footnote: 'If it was not you, there is nothing you need to do: we will not write again.',
    },
  }
  sendWayIn(email, language, letters, business)
}

/** Tells the former address: whoever finds an open phone could else take the account away unnoticed. */
export const announceNewEmail = (former: string, user: User) => {
  const { language, business } = readerOfAccount(user)
  const letters = {
    es: {
      subject: 'Tu correo para entrar ha cambiado',
      title: 'Tu correo para entrar ha cambiado',
      paragraphs: [`A partir de ahora entras con ${user.email}.`],
      footnote: `Si no lo has cambiado tú, ${business ? 'avisa a tu entrenador' : 'avísanos'} cuanto antes.`,
    },
    en: {
      subject: 'Your email for signing in has changed',
      title: 'Your email for signing in has changed',
      paragraphs: [`From now on you sign in with ${user.email}.`],
      footnote: `If it was not you, tell ${business ? 'your trainer' : 'us'} as soon as you can.`,
    },
  }
  sendLetter(former, language, letters, business)
}

/** Invites somebody to join the owner's team. */
export const sendInvitation = ({ _id, name = '', email = '' }: Guest, owner: Professional, proof: string) => {
  const team = businessName(owner)
  const path = `/invitacion/${_id}?proof=${proof}`
  const ended = endedBy(email)
  sendWayIn(
    email,
    languageOf(owner),
    {
      es: {
        subject: `${team} te invita a su equipo`,
        title: `¡Hola, ${asSpoken(name)}!`,
        paragraphs: [
          `${team} quiere que formes parte de su equipo. Crea tu cuenta y empezad a trabajar juntos.`,
          ...ended.es,
        ],
        button: { label: 'Aceptar la invitación', path },
      },
      en: {
        subject: `${team} invites you to the team`,
        title: `Hello, ${asSpoken(name)}!`,
        paragraphs: [
          `${team} would like you to join the team. Create your account and start working together.`,
          ...ended.en,
        ],
        button: { label: 'Accept the invitation', path },
      },
    },
    owner,
  )
}

export const greetCollaborator = (member: Professional, owner: Professional) => {
  const name = asSpoken(member.personalData?.name)
  const team = businessName(owner)
  const path = '/acceso-profesionales'
  sendLetter(
    member.personalData!.email!,
    languageOf(member),
    {
      es: {
        subject: `Ya formas parte de ${team}`,
        title: `¡Hola, ${name}!`,
        paragraphs: [`Tu cuenta está lista: ya puedes trabajar con el equipo de ${team}.`],
        button: { label: 'Entrar', path },
      },
      en: {
        subject: `You are now part of ${team}`,
        title: `Hello, ${name}!`,
        paragraphs: [`Your account is ready: you can start working with the team of ${team}.`],
        button: { label: 'Sign in', path },
      },
    },
    owner,
  )
}

export const announceCollaborator = (member: Professional, owner: Professional) => {
  const name = fullName(member)
  const path = '/equipo'
  if (!owner.personalData?.email) return
  sendLetter(owner.personalData.email, languageOf(owner), {
    es: {
      subject: `${name} se ha unido a tu equipo`,
      title: 'Tu equipo crece',
      paragraphs: [`${name} ha aceptado tu invitación y ya tiene acceso.`],
      button: { label: 'Ver mi equipo', path },
    },
    en: {
      subject: `${name} has joined your team`,
      title: 'Your team is growing',
      paragraphs: [`${name} has accepted your invitation and can start.`],
      button: { label: 'See my team', path },
    },
  })
}
