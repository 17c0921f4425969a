import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { escapeMarkup } from '@/both/escapeMarkup'
import { languageOf } from '@/both/people'
import { db } from '../store/store'
import { inEach, written, type LetterKey, type ServerValues } from '../texts'
import { refuse } from '../connection/refuse'
import { isUnconfirmedAddress, sendMail } from './outbox'
import { readerOf } from './reader'

interface Letter {
  subject: string
  title: string
  paragraphs: string[]
  /** `path` leads into the application. */
  button?: { label: string; path: string }
  /** Smaller, at the end. */
  footnote?: string
}

const STYLE = {
  ground: 'padding:8px 16px 32px;background:#f6f8fa;color:#18212d;font:16px/1.55 Montserrat,Arial,sans-serif',
  card: 'max-width:520px;margin:0 auto;padding:32px;border-radius:20px;background:#fff',
  page: 'max-width:720px;margin:0 auto;padding:24px 16px;border-radius:20px;background:#fff;font-size:15px',
  title: 'margin:0;font-size:22px;line-height:1.3',
  text: 'margin:16px 0 0',
  button:
    'display:inline-block;margin:24px 0 0;padding:14px 28px;border-radius:12px;background:#0f766e;' +
    'color:#fff;font-weight:600;text-decoration:none',
  footnote: 'margin:24px 0 0;color:#4f5a69;font-size:13px',
}

const htmlOf = ({ title, paragraphs, button, footnote }: Letter) => {
  const texts = paragraphs.map(text => `<p style="${STYLE.text}">${escapeMarkup(text)}</p>`)
  const link =
    button &&
    `<div><a style="${STYLE.button}" href="${escapeMarkup(button.path)}">${escapeMarkup(button.label)}</a></div>`
  const end = footnote && `<p style="${STYLE.footnote}">${escapeMarkup(footnote)}</p>`
  const content = [`<h1 style="${STYLE.title}">${escapeMarkup(title)}</h1>`, ...texts, link, end].join('')
  return onGround('card', content)
}
const onGround = (kind: 'card' | 'page', content: string) =>
  `<div style="${STYLE.ground}"><div style="${STYLE[kind]}">${content}</div></div>`

/** What was drawn for printing, in the same look. */
export const pageInMail = (markup: string) => onGround('page', markup)

interface LetterTexts extends Pick<Letter, 'subject' | 'paragraphs' | 'footnote'> {
  title?: string
  button?: string
}

/**
 * One of the letters among the server's texts, with its values. Without a title it has its subject as one, and paragraphs
 * that come to nothing are left out. `path` is where its button leads.
 */
export function letter(key: LetterKey, values: ServerValues = {}, path = '') {
  const texts = written(key, values) as Record<Language, LetterTexts>
  return inEach((language): Letter => {
    const { subject, title = subject, paragraphs, button, footnote } = texts[language]
    return {
      ...{ subject, title, footnote },
      paragraphs: paragraphs.flatMap(text => text.split('\n')).filter(Boolean),
      button: button ? { label: button, path } : undefined,
    }
  })
}

type Sent = [to: string, language: Language, letters: Record<Language, Letter>, business?: Professional]

/**
 * Sends a mail in the platform's look and the given language; all its texts are plain text. Clients and members read
 * which `business` writes, and how to reach it, where it has said so.
 */
export const sendLetter = (...mail: Sent) => sendMail(mailOf(...mail))
/** To a client, who may have no address. */
export function writeTo(client: Client, letters: Record<Language, Letter>) {
  const { email } = client.personalData
  const { language, business } = readerOf(client)
  if (email) sendLetter(email, language, letters, business)
}
/** For what somebody asks to be mailed to a client: nobody may read that it was sent where nothing arrives. */
export function checkGetsMail({ personalData: { email } }: { personalData: { email?: string } }) {
  if (!email) return refuse('noEmail', 'Este cliente no tiene correo electrónico.')
  if (isUnconfirmedAddress(email))
    refuse('unconfirmedEmail', 'Este correo todavía no está confirmado. Hasta entonces no le llega nada.')
  return email
}
/** To whoever leads a business, who may have no address there. */
export function writeToOwner(owner: Professional | undefined, letters: Record<Language, Letter>) {
  const { email } = owner?.personalData ?? {}
  if (email) sendLetter(email, languageOf(owner), letters)
}
/** To somebody of a team, at the address of the own account. */
export function writeToMember(member: Professional | undefined, letters: Record<Language, Letter>) {
  const { email } = (member?.userId && db.Users.findOne(member.userId)) || {}
  if (email) sendLetter(email, languageOf(member), letters)
}
/** Its button leads in whoever reads it: it also goes where nothing else is sent yet. */
export const sendWayIn = (...mail: Sent) => sendMail({ ...mailOf(...mail), wayIn: 'receiving' })
/** The same for a new password, which anybody can ask for in the name of its reader. */
export const sendWayBack = (...mail: Sent) => sendMail({ ...mailOf(...mail), wayIn: 'remembering' })

/** What a link opens looks like the business's own, on a device that was never here, too. */
export function inBrandOf(business: Professional | undefined, path: string) {
  const { subdomain } = business?.personalData ?? {}
  if (!subdomain) return path
  const { pathname, searchParams, hash } = new URL(path, 'http://localhost')
  searchParams.set('subdomain', subdomain)
  return `${pathname}?${searchParams}${hash}`
}

const mailOf = (...[to, language, letters, business]: Sent) => {
  const { button, ...letter } = letters[language]
  const email = business?.personalData?.alternativeEmail
  const footnote = [letter.footnote, email && written('mails.contact', { email })[language]]
    .filter(Boolean)
    .join(' ')
  const inBrand = button && { ...button, path: inBrandOf(business, button.path) }
  const html = htmlOf({ ...letter, button: inBrand, footnote })
  return { from: business, to, subject: letter.subject, html }
}
