/**
 * Mails with the platform's layout. `letter` fills in one of the server's texts (`src/i18n`), and the functions below
 * send it: `writeTo` to a client, `writeToOwner` and `writeToMember` to a team, in the reader's language.
 */
import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { escapeMarkup } from '@/both/escapeMarkup'
import { languageOf } from '@/both/people'
import { db } from '../store/store'
import { inEachLanguage, serverText, type LetterKey, type ServerValues } from '../texts'
import { refuse } from '../rights/refuse'
import { isUnconfirmedAddress, sendMail } from './outbox'
import { recipientOf } from './recipients'

interface Letter {
  subject: string
  title: string
  paragraphs: string[]
  /** `path` is a path of the application, such as `/clientes`. */
  button?: { label: string; path: string }
  /** A text in small print at the end of the mail. */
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
  return inLayout('card', content)
}
const inLayout = (kind: 'card' | 'page', content: string) =>
  `<div style="${STYLE.ground}"><div style="${STYLE[kind]}">${content}</div></div>`

/** Puts HTML that was made for printing into the layout of the mails. */
export const pageInMail = (markup: string) => inLayout('page', markup)

interface LetterTexts extends Pick<Letter, 'subject' | 'paragraphs' | 'footnote'> {
  title?: string
  button?: string
}

/**
 * Returns a mail with the text of this key, in each language. If the text has no title, its subject is also used as the
 * title. Empty paragraphs are left out. `path` is the target of the button.
 */
export function letter(key: LetterKey, values: ServerValues = {}, path = '') {
  const texts = serverText(key, values) as Record<Language, LetterTexts>
  return inEachLanguage((language): Letter => {
    const { subject, title = subject, paragraphs, button, footnote } = texts[language]
    return {
      subject,
      title,
      footnote,
      paragraphs: paragraphs.flatMap(text => text.split('\n')).filter(Boolean),
      button: button ? { label: button, path } : undefined,
    }
  })
}

type LetterArguments = [
  to: string,
  language: Language,
  letters: Record<Language, Letter>,
  business?: Professional,
]

/**
 * Sends a mail in one language. Its texts are plain text, not HTML. With a `business`, the mail comes from that
 * business, and ends with its contact address, if there is one.
 */
export const sendLetter = (...mail: LetterArguments) => sendMail(mailOf(...mail))

interface ClientWithEmail {
  userId?: string
  personalData: { email?: string }
}
/**
 * Whether another account has the client's email (see `behind` in `userShape`). A mail to the client could then reach a
 * person who has never accepted an invitation of this business.
 */
const belongsToOther = ({ userId = '' }: ClientWithEmail) => {
  const { behind, email } = db.Users.findOne(userId) ?? {}
  return !!behind && !!db.Users.findOne({ email, behind: null })
}
/** Whether the client has a confirmed email, so that mails arrive at once. */
export const getsMail = (client: ClientWithEmail) => {
  const { email } = client.personalData
  return !!email && !belongsToOther(client) && !isUnconfirmedAddress(email)
}
/** Sends a mail to a client. Does nothing if the client has no email, or if another account has this email. */
export function writeTo(client: Client, letters: Record<Language, Letter>) {
  const { email } = client.personalData
  const { language, business } = recipientOf(client)
  if (email && !belongsToOther(client)) sendLetter(email, language, letters, business)
}
/**
 * Returns the client's email for a mail that a user sends by hand. Refuses the call if the email is missing or not
 * confirmed, because the mail would not arrive.
 */
export function checkGetsMail(client: ClientWithEmail) {
  const { email } = client.personalData
  if (!email) return refuse('noEmail')
  if (!getsMail(client)) refuse('unconfirmedEmail')
  return email
}
/** Sends a mail to the owner of a business. Does nothing if the owner has no email. */
export function writeToOwner(owner: Professional | undefined, letters: Record<Language, Letter>) {
  const { email } = owner?.personalData ?? {}
  if (email) sendLetter(email, languageOf(owner), letters)
}
/** Sends a mail to the email of a team member's account. Use it if the member may also be the owner. */
export function writeToMember(member: Professional | undefined, letters: Record<Language, Letter>) {
  const { email } = (member?.userId && db.Users.findOne(member.userId)) || {}
  if (email) sendLetter(email, languageOf(member), letters)
}
/**
 * Sends a mail whose button gives access to the reader's account. Such mails are also sent to addresses that are not
 * confirmed yet.
 */
export const sendAccessMail = (...mail: LetterArguments) =>
  sendMail({ ...mailOf(...mail), accessLimit: 'accessMails' })
/**
 * Sends a mail with a link for choosing a new password. These mails have a limit of their own, because anybody can
 * request them for any address.
 */
export const sendPasswordMail = (...mail: LetterArguments) =>
  sendMail({ ...mailOf(...mail), accessLimit: 'passwordMails' })

/** Adds the subdomain of the business to a path, so that the page shows its brand, even on a new device. */
export function inBrandOf(business: Professional | undefined, path: string) {
  const { subdomain } = business?.personalData ?? {}
  if (!subdomain) return path
  const { pathname, searchParams, hash } = new URL(path, 'http://localhost')
  searchParams.set('subdomain', subdomain)
  return `${pathname}?${searchParams}${hash}`
}

const mailOf = (...[to, language, letters, business]: LetterArguments) => {
  const { button, ...letter } = letters[language]
  const email = business?.personalData?.alternativeEmail
  const footnote = [letter.footnote, email && serverText('mails.contact', { email })[language]]
    .filter(Boolean)
    .join(' ')
  const inBrand = button && { ...button, path: inBrandOf(business, button.path) }
  const html = htmlOf({ ...letter, button: inBrand, footnote })
  return { from: business, to, subject: letter.subject, html }
}
