import { now } from '../time/clock'
import { db } from '../store/store'

const SIGNS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' }
const unescape = (html: string) => html.replace(/&(\w+|#39);/g, (sign, name) => SIGNS[name] ?? sign)

const asText = (html: string) => {
  const lines = html
    .replace(/<(style|script|title)\b.*?<\/\1>/gis, '')
    .replace(/\s+/g, ' ')
    .replace(/<(br|\/p|\/div|\/h\d|ul|ol|\/li|\/tr)\b[^>]*>/gi, '\n')
    .replace(/<\/t[dh]>/gi, ' ')
    .replace(/<[^>]+>/g, '')
    .split('\n')
  return unescape(lines.map(line => line.trim()).join('\n')).trim()
}

/** The first heading of a mail, for those that come without a subject. */
export const headingOf = (html: string) => asText(/<h[12]\b.*?<\/h[12]>/is.exec(html)?.[0] ?? '')

/** Belongs into the transaction that the mail tells of: one without the other would mislead people. */
export const sendMail = ({ to, subject, html }: { to: string; subject: string; html: string }) =>
  db.Outbox.insert({ to, subject: inOneLine(subject), html, text: asText(html), sentAt: now() })

/** A line break would begin another line of the mail's head. */
const inOneLine = (text: string) => text.replace(/\s+/g, ' ')

export const mailsNewestFirst = () => [...db.Outbox.find()].reverse()

const linksIn = (html: string, address: string) =>
  [...html.matchAll(/\bhref\s*=\s*(?:"([^"]*)"|'([^']*)')/gi)].map(([, double, single]) => {
    const link = unescape(double ?? single ?? '')
    return URL.canParse(link, address) ? new URL(link, address).href : link
  })

/** The outbox for scripts: links without a host lead to the address under which it was asked. */
export const outboxAsJson = (address: string) =>
  mailsNewestFirst().map(({ _id, ...mail }) => ({ id: _id, ...mail, links: linksIn(mail.html, address) }))
