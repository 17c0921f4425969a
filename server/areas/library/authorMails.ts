import type { Language } from '@/both/contract/core'
import type { localText } from '@/both/contract/library'
import type { Shape } from '@/both/contract/define'
import { languageOf } from '@/both/people'
import { sendLetter } from '../../mails/letter'
import { db } from '../../store/store'
import type { Item } from './items'
import { nameIn } from './names'

type Deed = 'discarded' | 'deleted'
type News = (by: string, name: string) => { subject: string; paragraph: string }
const TEXTS: Record<Language, Record<Deed, News>> = {
  es: {
    discarded: (by, name) => ({
      subject: `«${name}» no se ha aprobado`,
      paragraph: `${by} ha descartado lo que habías enviado.`,
    }),
    deleted: (by, name) => ({
      subject: `«${name}» ya no está en la biblioteca`,
      paragraph: `${by} lo ha eliminado, y con ello los cambios que habías enviado para aprobar.`,
    }),
  },
  en: {
    discarded: (by, name) => ({
      subject: `“${name}” was not approved`,
      paragraph: `${by} has discarded what you had sent.`,
    }),
    deleted: (by, name) => ({
      subject: `“${name}” is no longer in the library`,
      paragraph: `${by} has deleted it, and with it the changes that you had sent to be approved.`,
    }),
  },
}
const STAYS: Record<Language, string> = {
  es: 'La versión aprobada sigue en la biblioteca.',
  en: 'The approved version stays in the library.',
}
const AGAIN: Record<Language, string> = {
  es: 'Si todavía lo tienes abierto, al guardarlo se vuelve a enviar.',
  en: 'If you still have it open, saving sends it again.',
}

/** Whoever has handed something in reads what somebody else has made of it. */
export function tellAuthor({ owner = '', name, replaces }: Item, by: string, how: Deed) {
  const author = db.Professionals.findOne(owner)
  const { email } = (author?.userId && db.Users.findOne(author.userId)) || {}
  if (!email) return
  const letterIn = (language: Language, label: string) => {
    const known = nameIn({ name: name as Shape<typeof localText> }, language)
    const { subject, paragraph } = TEXTS[language][how](by, known)
    const stays = how === 'discarded' && replaces ? [STAYS[language]] : []
    return {
      ...{ subject, title: subject, paragraphs: [paragraph, ...stays, AGAIN[language]] },
      button: { label, path: '/biblioteca/validar' },
    }
  }
  sendLetter(email, languageOf(author), {
    es: letterIn('es', 'Ver lo que está pendiente'),
    en: letterIn('en', 'See what is pending'),
  })
}
